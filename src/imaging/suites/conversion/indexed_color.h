// From red, green and blue planes to indexed colour, as an editor's change of mode does it: count the colours, make a
// palette, build its search tree, map the pixels. The optimiser has a quantiser of its own.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <vector>

#include "imaging/suites/plane_desc.h"

namespace IndexedColor {

using Color = std::array<int32_t, 3>;  // red, green, blue

constexpr int32_t SquaredDistance(const Color& a, const Color& b) {
  return (a[0] - b[0]) * (a[0] - b[0]) + (a[1] - b[1]) * (a[1] - b[1]) + (a[2] - b[2]) * (a[2] - b[2]);
}

struct SourcePixels {
  std::array<const uint8_t*, 3> planes{};
  const uint8_t* alpha = nullptr;  // opaque without it
  int32_t rows = 0;
  int32_t columns = 0;
  ptrdiff_t color_row_bytes = 0;
  ptrdiff_t alpha_row_bytes = 0;

  // Whether partly transparent pixels are mixed with the matte; if not, those below 128 are transparent.
  bool blend = false;
  Color matte{255, 255, 255};  // also stands for transparent pixels that have no index of their own

  std::optional<Color> At(ptrdiff_t row, ptrdiff_t column) const;  // nothing when it is transparent
};

// --- Counting

struct ColorHistogramRecord {
  uint32_t color = 0;  // 0xRRGGBB; the top byte is for flags
  uint64_t count = 0;

  Color GetColor() const { return {int32_t(color >> 16 & 255), int32_t(color >> 8 & 255), int32_t(color & 255)}; }
};

// Records in falling order of their colours; those with a count of 0 are only bounds. When it is full, it drops one
// more low bit of each channel.
struct ColorHistogram {
  explicit ColorHistogram(int32_t capacity);

  Color GetCenter(const ColorHistogramRecord& record) const;  // of the colours that it stands for

  int32_t capacity;
  int32_t level = 0;  // bits dropped
  std::vector<ColorHistogramRecord> records;
};

// Each pixel counts `weight` times, unless its mask is below 128 or its colour isn't in the filter; both may be null.
void CountColors(const SourcePixels& pixels, const uint8_t* mask, ptrdiff_t mask_row_bytes, uint32_t weight,
                 const ColorHistogram* filter, ColorHistogram& histogram, bool skip_transparent);
void MergeHistogramLevel(ColorHistogram& histogram);

void KeepTopColors(const ColorHistogram& histogram, ColorHistogram& top);  // the 16 most frequent

// --- Palettes

struct IndexedPalette {
  static constexpr int32_t kMaxCount = 256;

  std::array<uint8_t, kMaxCount> red{};
  std::array<uint8_t, kMaxCount> green{};
  std::array<uint8_t, kMaxCount> blue{};
  int32_t count = 0;               // -1 when it couldn't be made
  int32_t transparent_index = -1;  // or none

  Color operator[](int32_t index) const { return {red[size_t(index)], green[size_t(index)], blue[size_t(index)]}; }
  bool HoldsAmongFirst(int32_t entries, const Color& color) const;
  void Append(const Color& color);
};

// Both begin with the pinned colours, and sort the others by falling hue, saturation and brightness.
void MakeExactPalette(const ColorHistogram& histogram, const IndexedPalette& pinned, IndexedPalette& palette);
// `weighted` minds errors of green most, and those of blue least.
void MakeAdaptivePalette(const ColorHistogram& histogram, const IndexedPalette& pinned, IndexedPalette& palette,
                         int32_t wanted, bool weighted);

// Adds the colours of more than a fifth of the pixels, then web colours of more than a hundredth, then others of more
// than a fiftieth. Leaves flags in the histogram and sorts it by them, so that it can't count on.
void AddProminentColors(ColorHistogram& histogram, IndexedPalette& palette, int32_t max_new, int32_t max_count);

// --- Finding the nearest entry; the first wins a tie, and the transparent one never

// Cells of the colour cube, each with the few entries that can be nearest in it, or with eight smaller cells.
struct PaletteTree {
  struct Node {
    std::array<uint8_t, 8> entries{};
    int32_t count = 0;        // when there are more than it holds, the whole palette is searched
    int32_t first_child = 0;  // 0 for a leaf
  };

  int32_t capacity = 4096;  // nodes; fewer make it slower, never wrong
  int32_t level = 8;        // bits of a top cell's side
  std::vector<Node> nodes{};
};

void BuildPaletteTree(const IndexedPalette& palette, PaletteTree& tree);

uint8_t NearestColorSearch(const IndexedPalette& palette, const Color& color);
uint8_t TreeLookup(const IndexedPalette& palette, const PaletteTree* tree, const Color& color);  // the tree may be null

// --- Mapping

struct IndexPlane {
  uint8_t* base = nullptr;
  ptrdiff_t row_bytes = 0;
  // The plane's place in the whole picture, so that the dither of bands joins up.
  int32_t first_row = 0;
  int32_t first_column = 0;
};

void MapToPalette(const SourcePixels& pixels, const IndexPlane& indexes, const IndexedPalette& palette,
                  const PaletteTree* tree);

// `errors` has 6 * (columns + 2) cells, 0 at first, and carries on from one band to the next. `keeps_exact` spares the
// pixels whose colour is in the palette; `amount` is in percent.
void MapToPaletteDiffusion(const SourcePixels& pixels, const IndexPlane& indexes, const IndexedPalette& palette,
                           const PaletteTree* tree, int16_t* errors, bool keeps_exact, int32_t amount);

// `uniform` promises a cube of 2 to 6 levels that begins with white, or white and black; for a palette of another size
// it writes nothing. One of 256 entries has the cube's black at its end.
void MapToPalettePattern(const SourcePixels& pixels, const IndexPlane& indexes, bool uniform,
                         const IndexedPalette& palette, const PaletteTree* tree,
                         const VPlaneDesc<const uint8_t>& pattern);
void MapToPaletteOrdered(const SourcePixels& pixels, const IndexPlane& indexes, bool uniform,
                         const IndexedPalette& palette, const PaletteTree* tree);
void MapToPaletteNoise(const SourcePixels& pixels, const IndexPlane& indexes, bool uniform,
                       const IndexedPalette& palette, const PaletteTree* tree);

}  // namespace IndexedColor
