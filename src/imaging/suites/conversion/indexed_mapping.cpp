/*
 * Turns pixels into palette indexes, plainly or with one of several dithers. MapPixel settles
 * transparency and leaves the colour to a callable, which MapPixels also tells the pixel's place
 * in the whole picture. Pattern, ordered and noise dithers differ only in the thresholds they
 * supply to MapByThresholds; that computes cube indexes directly for a uniform palette, and
 * otherwise picks from a mixture of 16 entries found by TreeLookup. Diffusion goes its own way,
 * since a pixel there depends on errors carried from others.
 */
#include <algorithm>

#include "imaging/suites/conversion/error_lines.h"
#include "imaging/suites/conversion/indexed_color.h"
#include "imaging/suites/core_suite.h"
#include "imaging/suites/noise/bayer.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/sample_math.h"

namespace IndexedColor {
namespace {

// Writes the index of one pixel: the transparent one, or what `choose` makes of its colour.
template <class Choose>
void MapPixel(const SourcePixels& pixels, const IndexPlane& indexes, const IndexedPalette& palette, ptrdiff_t row,
              ptrdiff_t column, const Choose& choose) {
  const std::optional<Color> color = pixels.At(row, column);
  // Without a transparent entry, a transparent pixel goes through `choose` as matte, dither
  // included.
  const bool is_transparent = !color && palette.transparent_index >= 0;
  indexes.base[row * indexes.row_bytes + column] =
      uint8_t(is_transparent ? palette.transparent_index : choose(color.value_or(pixels.matte)));
}

// `choose` gets a colour with its row and column in the whole picture.
template <class Choose>
void MapPixels(const SourcePixels& pixels, const IndexPlane& indexes, const IndexedPalette& palette, Choose choose) {
  for (ptrdiff_t row = 0; row < pixels.rows; ++row) {
    CoreSuite::CheckAbort();
    for (ptrdiff_t i = 0; i < pixels.columns; ++i) {
      MapPixel(pixels, indexes, palette, row, i,
               [&](const Color& color) { return choose(color, indexes.first_row + row, indexes.first_column + i); });
    }
  }
}

int32_t LuminanceOf(const Color& color) { return Luminance(color[0], color[1], color[2]); }

// Sixteen entries, from dark to light, whose mean comes near a colour.
using Mixture = std::array<uint8_t, 16>;

Mixture FindMixture(const IndexedPalette& palette, const PaletteTree* tree, const Color& color) {
  // About half the step of a cube with as many colours.
  const int32_t count = palette.count, reach = count >= 216   ? 25
                                               : count >= 125 ? 32
                                               : count >= 64  ? 42
                                               : count >= 27  ? 64
                                                              : 127;
  Mixture mixture;
  Color error{};
  // Each entry is chosen for the colour plus half the error summed so far. For grey 128 with only
  // black and white, the first target is 128 and gives white; the error of -127 makes the next
  // target 64, which gives black. This goes on in turn, to eight of each.
  for (uint8_t& entry : mixture) {
    Color target;
    for (size_t k = 0; k < 3; ++k) target[k] = Clamp8(color[k] + std::clamp(error[k] >> 1, -reach, reach));
    entry = TreeLookup(palette, tree, target);
    for (size_t k = 0; k < 3; ++k) error[k] += color[k] - palette[entry][k];
    // An exact first entry leaves no error to make up for, so it fills the mixture.
    if (&entry == mixture.data() && error == Color{}) {
      mixture.fill(mixture[0]);
      return mixture;
    }
  }
  // The index in the low bits settles ties of luminance, so the order doesn't depend on the sort.
  std::ranges::sort(mixture, {}, [&palette](uint8_t entry) { return LuminanceOf(palette[entry]) << 8 | entry; });
  return mixture;
}

template <class Threshold>
void MapToCube(const SourcePixels& pixels, const IndexPlane& indexes, const IndexedPalette& palette,
               const Threshold& threshold_at) {
  const int32_t size = palette.count - (palette.transparent_index >= 0 ? 1 : 0);
  int32_t levels = 2;
  while (levels < 6 && levels * levels * levels < size) ++levels;
  const int32_t black = levels * levels * levels - 1;
  if (size != black + 1 && size != 2 && size != IndexedPalette::kMaxCount) return;

  MapPixels(pixels, indexes, palette, [=](const Color& color, ptrdiff_t y, ptrdiff_t x) {
    // With 6 levels, a sample of 128 gives 640 / 255: level 2 for thresholds below 125, and level
    // 3 from there on. The limit of 254 matters for a sample of 255, which a threshold of 255
    // would lift one level too high.
    const auto level = [=, threshold = std::min<int32_t>(threshold_at(y, x), 254)](int32_t sample) {
      return (sample * (levels - 1) + threshold) / 255;
    };
    if (size == 2) return 1 - level(LuminanceOf(color));
    // White has the top level in each channel and so gets 0. In a cube of 216, pure red gets 215 -
    // 180 = 35.
    const int32_t index = black - ((level(color[0]) * levels + level(color[1])) * levels + level(color[2]));
    return index == black ? size - 1 : index;
  });
}

template <class Threshold>
void MapByThresholds(const SourcePixels& pixels, const IndexPlane& indexes, bool uniform, const IndexedPalette& palette,
                     const PaletteTree* tree, const Threshold& threshold_at) {
  if (uniform) return MapToCube(pixels, indexes, palette, threshold_at);
  // No pixel has this colour, so the first one makes a mixture; after that, neighbours of one
  // colour share it.
  Color last{-1};
  Mixture mixture{};
  MapPixels(pixels, indexes, palette, [&](const Color& color, ptrdiff_t y, ptrdiff_t x) {
    if (color != last) mixture = FindMixture(palette, tree, last = color);
    // Low thresholds pick the dark entries. The index stays within the mixture only for thresholds
    // from 0 to 255.
    return mixture[size_t(threshold_at(y, x) / 16)];
  });
}

}  // namespace

void MapToPalette(const SourcePixels& pixels, const IndexPlane& indexes, const IndexedPalette& palette,
                  const PaletteTree* tree) {
  MapPixels(pixels, indexes, palette,
            [&](const Color& color, ptrdiff_t, ptrdiff_t) { return TreeLookup(palette, tree, color); });
}

void MapToPaletteDiffusion(const SourcePixels& pixels, const IndexPlane& indexes, const IndexedPalette& palette,
                           const PaletteTree* tree, int16_t* errors, bool keeps_exact, int32_t amount) {
  for (ptrdiff_t row = 0; row < pixels.rows && pixels.columns > 0; ++row) {
    CoreSuite::CheckAbort();
    const ErrorLines<3> lines(errors, pixels.columns, indexes.first_row + row);
    const auto diffuse = [&](ptrdiff_t x, Color color) {
      if (keeps_exact) {
        // Returning here neither uses nor passes on the error carried to this pixel.
        if (const uint8_t entry = TreeLookup(palette, tree, color); palette[entry] == color) return entry;
      }
      for (int k = 0; k < 3; ++k) color[size_t(k)] = Clamp8(color[size_t(k)] + lines.GetCarried(x, k) * amount / 100);
      const uint8_t entry = TreeLookup(palette, tree, color);
      // The error is measured from the clamped colour, so whatever the clamp cut off isn't carried
      // further. Transparent pixels with an index of their own never get here and spread nothing.
      for (int k = 0; k < 3; ++k) lines.Spread(color[size_t(k)] - palette[entry][size_t(k)], x, k);
      return entry;
    };
    lines.ForColumns([&](ptrdiff_t x) {
      MapPixel(pixels, indexes, palette, row, x, [&](const Color& color) { return diffuse(x, color); });
    });
  }
}

void MapToPalettePattern(const SourcePixels& pixels, const IndexPlane& indexes, bool uniform,
                         const IndexedPalette& palette, const PaletteTree* tree,
                         const VPlaneDesc<const uint8_t>& pattern) {
  if (pattern.IsEmpty()) return;
  MapByThresholds(pixels, indexes, uniform, palette, tree,
                  [pattern](ptrdiff_t y, ptrdiff_t x) { return pattern.AtWrapped(y, x); });
}

void MapToPaletteOrdered(const SourcePixels& pixels, const IndexPlane& indexes, bool uniform,
                         const IndexedPalette& palette, const PaletteTree* tree) {
  // The rank must stay below 64, or the threshold would reach past the 16 entries of a mixture.
  MapByThresholds(pixels, indexes, uniform, palette, tree,
                  [](ptrdiff_t y, ptrdiff_t x) { return 4 * BayerRank(y, x); });
}

void MapToPaletteNoise(const SourcePixels& pixels, const IndexPlane& indexes, bool uniform,
                       const IndexedPalette& palette, const PaletteTree* tree) {
  constexpr ptrdiff_t kSide = 128;
  NoiseReader noise;
  noise.SetOffset(0);
  MapByThresholds(pixels, indexes, uniform, palette, tree, [noise](ptrdiff_t y, ptrdiff_t x) {
    // The mask repeats a tile of 128 by 128 values over the whole picture: row 130, column 5 reads
    // value 2 * 128 + 5 = 261. This works because the side is a power of two.
    return noise[size_t((y & (kSide - 1)) * kSide + (x & (kSide - 1)))];
  });
}

}  // namespace IndexedColor
