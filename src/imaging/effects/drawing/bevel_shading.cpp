/*
 * Lights a height field and splits the result into highlights and shadows. Shade compares the
 * samples around each place to get two slopes, and GetBrightness turns these into the cosine
 * between ground and light. The antialiased variants first refine the heights into nine fields,
 * one for each place in a cell, shade them one by one and average the shades. BevelLight prepares
 * the numbers for this, including the shade of flat ground, around which ShadingSplit divides
 * bright from dark.
 */
#include "imaging/effects/drawing/bevel_shading.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "foundation/regions/rect_fitting.h"
#include "imaging/effects/mask_kernels.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/sample_math.h"

using Tamarind::ChannelBuffer;

namespace {

// Just short of 256, so that even light from straight above gives flat ground a shade of 65510,
// which fits in 16 bits.
constexpr double kLightLength = 255.9;
// What a slope measures when the heights rise by the whole scale from each pixel to the next: 3 rows, 2 pixels apart.
constexpr double kFullSlope = 3 * 2 * 255;
constexpr size_t kPlacesInCell = 3 * 3;

int32_t LimitLevel(int64_t level) { return static_cast<int32_t>(std::clamp<int64_t>(level, 0, kFullMask16)); }

// The cosine, times the length of the light, on ground with these slopes; 0 on the far side.
double GetBrightness(int64_t slope_x, int64_t slope_y, const BevelLight::Terms& light) {
  const double x = double(slope_x) / 256, y = double(slope_y) / 256;
  const double dot = x * light.light_x + y * light.light_y + light.light_z;
  if (dot <= 0) return 0;
  // A relief so deep that the normal's z was cut to 0 would give any brightness on the gentlest slopes.
  return std::min(dot / std::sqrt(x * x + y * y + light.normal_z_squared), 256.0);
}

// Every sample that has all eight neighbours becomes `flat`, or `scale` times its brightness.
EffectBuffer<uint16_t> Shade(const EffectBuffer<int32_t>& heights, const BevelLight& light, int32_t flat,
                             double scale) {
  EffectBuffer<uint16_t> shades(GrownBy(heights.GetBounds(), -1));
  const BevelLight::Terms terms = light.GetTerms();
  const PlaneRows<const int32_t> rows = heights.GetRows();
  for (int32_t y = 0; y < shades.GetHeight(); ++y) {
    const int32_t *top = rows.Row(y), *middle = rows.Row(y + 1), *bottom = rows.Row(y + 2);
    uint16_t* const shade = shades.GetRows().Row(y);
    // Sums of three heights and their differences can leave 32 bits, since textures and extended
    // contours reach far beyond the scale of masks.
    const auto column = [&](int32_t x) { return int64_t{top[x]} + middle[x] + bottom[x]; };
    const auto rise = [&](int32_t x) { return int64_t{bottom[x]} - top[x]; };
    for (int32_t x = 0; x < shades.GetWidth(); ++x) {
      // slope_x is positive where the ground falls to the right and slope_y where it falls to the
      // top, so light at angle 0 comes from the right and at 90 from above.
      const int64_t slope_x = column(x) - column(x + 2), slope_y = rise(x) + rise(x + 1) + rise(x + 2);
      // Flat ground must get exactly the shade that the split starts from. At altitude 30 and
      // depth 100 the formula works with cut numbers, 1957 / sqrt(234) * 256, and gives 32750
      // instead of 32755, which would lay a faint shadow over everything flat. This also avoids
      // dividing by a normal of length 0.
      const bool is_flat = slope_x == 0 && slope_y == 0;
      shade[x] = uint16_t(LimitLevel(is_flat ? flat : int32_t(GetBrightness(slope_x, slope_y, terms) * scale)));
    }
  }
  return shades;
}

// A depth of 1024 takes off the whole level: level 65280 at depth 512 lowers the height by 32640.
// Heights may go below 0, and stop at the ends of 32 bits.
int32_t Carve(int32_t height, int32_t level, int32_t depth) {
  return Saturate<int32_t>(height - ((int64_t{level} * depth) >> 10));
}

// The heights at 0, 1/3 and 2/3 of the way across and down a cell whose corners are a b above c d, row by row.
std::array<int32_t, kPlacesInCell> RefineHeightCell(int32_t a, int32_t b, int32_t c, int32_t d) {
  const auto left = ThirdPoints(a, c), right = ThirdPoints(b, d);
  const auto top = ThirdPoints(a, b), middle = ThirdPoints(left[0], right[0]), low = ThirdPoints(left[1], right[1]);
  return {a, top[0], top[1], left[0], middle[0], middle[1], left[1], low[0], low[1]};
}

// A height field for each place in a cell. Shading one of them compares places that lie whole pixels apart.
using HeightLattice = std::array<EffectBuffer<int32_t>, kPlacesInCell>;

HeightLattice RefineHeights(const EffectBuffer<uint16_t>& heights, const ContourRange& range,
                            std::optional<ContourTable> contour) {
  GRect cells = heights.GetBounds();
  // The last column and row have no neighbours to the right or below, so they start no cell of
  // their own.
  --cells.right;
  --cells.bottom;
  HeightLattice lattice;
  lattice.fill(EffectBuffer<int32_t>(cells));

  // Levels lie between 16-bit samples and are not negative, so -1 makes the first one be looked
  // up.
  int32_t last_level = -1, last_height = 0;  // flat ground asks for the same one again and again
  size_t cell = 0;
  for (int32_t y = 0; y < cells.Height(); ++y) {
    const uint16_t *row = heights.GetRows().Row(y), *below = heights.GetRows().Row(y + 1);
    for (int32_t x = 0; x < cells.Width(); ++x, ++cell) {
      const auto levels = RefineHeightCell(row[x], row[x + 1], below[x], below[x + 1]);
      for (size_t place = 0; place < kPlacesInCell; ++place) {
        if (levels[place] != last_level) {
          last_level = levels[place];
          last_height = contour ? RangeContourValueExtended(last_level, range, *contour) : last_level;
        }
        lattice[place].GetSamples()[cell] = last_height;
      }
    }
  }
  return lattice;
}

// Averages the shades after lighting, not the heights before it, which would smooth the edges of
// the relief away. The sums need more than 16 bits, and nine equal shades give back the same one,
// so flat ground keeps its exact shade.
EffectBuffer<uint16_t> ShadeLattice(const HeightLattice& lattice, const BevelLight& light) {
  EffectBuffer<int32_t> sums(GrownBy(lattice.front().GetBounds(), -1));
  for (const EffectBuffer<int32_t>& heights : lattice) {
    const EffectBuffer<uint16_t> shades = ShadeHeightField(heights, light);
    ForSamples(
        sums.GetHeight(), sums.GetWidth(), [](uint16_t shade, int32_t& sum) { sum += shade; }, shades.GetRows(),
        sums.GetRows());
  }
  return sums.Map<uint16_t>(sums.GetBounds(), [](int32_t sum) { return sum / int32_t{kPlacesInCell}; });
}

// The factor, with 16 bits of fraction, that stretches a span to the full scale. A span of 0, as
// for shadows when flat ground is black already, gives 0 instead of a division by zero.
int64_t GetGain(int32_t span) { return span > 0 ? (int64_t{kFullMask16} << 16) / span : 0; }
// A negative distance is cut to 0, which keeps shades from the other side of flat ground out of a
// mask.
int32_t Stretch(int32_t distance, int64_t gain) { return LimitLevel((distance * (gain >> 2)) >> 14); }

}  // namespace

BevelLight::BevelLight(double angle, double altitude, double depth)
    : angle_(angle), altitude_(altitude), depth_(depth) {
  constexpr double kRadiansInDegree = std::numbers::pi / 180;
  const double along_ground = kLightLength * std::cos(altitude * kRadiansInDegree);
  const double upward = kLightLength * std::sin(altitude * kRadiansInDegree);
  // The deeper the relief, the shorter the normal's z and the more a slope counts. Depth 10 gives
  // 153, so with altitude 30 the squared z is 23409, light_z 19576 and the flat shade 32755.
  const double normal_z = kFullSlope / std::max(depth, 1.0);
  terms_ = {.light_x = int32_t(along_ground * std::cos(angle * kRadiansInDegree)),
            .light_y = int32_t(along_ground * std::sin(angle * kRadiansInDegree)),
            .normal_z_squared = int32_t(normal_z * normal_z),
            .light_z = int32_t(normal_z * upward),
            .flat_shade = int32_t(upward * 256)};
}

void SubtractTexture(EffectBuffer<int32_t>& heights, const BevelTexture& texture) {
  const auto carve = [&](uint8_t level, int32_t& height) {
    height = Carve(height, (texture.invert ? 255 - level : level) * 256, texture.depth);
  };
  // The texture may cover more than the heights, as it does for the refined fields, so its rows
  // are taken from the heights' own corner. It must cover all of them.
  ForSamples(heights.GetHeight(), heights.GetWidth(), carve, texture.levels.GetRowsFrom(heights.GetBounds().Origin()),
             heights.GetRows());
}

int32_t SubtractTextureValue(uint8_t level, bool invert, int32_t depth, int32_t height) {
  return Carve(height, invert ? 255 - level * 256 : level * 256, depth);
}

EffectBuffer<uint16_t> ShadeHeightField(const EffectBuffer<int32_t>& heights, const BevelLight& light) {
  return Shade(heights, light, light.GetTerms().flat_shade, 256);
}

EffectBuffer<uint16_t> ShadeHeightFieldAntialiased(const EffectBuffer<uint16_t>& heights, const BevelLight& light,
                                                   const ContourRange& range, std::optional<ContourTable> contour) {
  return ShadeLattice(RefineHeights(heights, range, contour), light);
}

EffectBuffer<uint16_t> ShadeTexturedHeightFieldAntialiased(const EffectBuffer<uint16_t>& heights,
                                                           const BevelLight& light, const ContourRange& range,
                                                           std::optional<ContourTable> contour,
                                                           const BevelTexture& texture) {
  HeightLattice lattice = RefineHeights(heights, range, contour);
  // The texture comes off after the contour, so the contour doesn't bend it. The nine places of a
  // cell all lose the same texture sample; the texture itself isn't refined.
  for (EffectBuffer<int32_t>& place : lattice) SubtractTexture(place, texture);
  return ShadeLattice(lattice, light);
}

// Shadows start one level below flat ground, so neither the flat shade nor the one just under it
// shows in either mask. The gains are computed from the two starts, which have to be set before
// them.
ShadingSplit::ShadingSplit(int32_t flat_shade)
    : highlights_from(std::max(flat_shade, 0)),
      shadows_from(LimitLevel(int64_t{flat_shade} - 1)),
      highlight_gain(GetGain(kFullMask16 - highlights_from)),
      shadow_gain(GetGain(shadows_from)) {}

void SplitShading(const EffectBuffer<uint16_t>& shades, const ShadingSplit& split, ChannelBuffer& highlights,
                  ChannelBuffer& shadows) {
  SplitShadingWithToe(shades, split, shades, 0, highlights, shadows);  // nothing lies below 0
}

void SplitShadingWithToe(const EffectBuffer<uint16_t>& shades, const ShadingSplit& split,
                         const EffectBuffer<uint16_t>& mask, uint32_t threshold, ChannelBuffer& highlights,
                         ChannelBuffer& shadows) {
  // The highlights' bounds serve for both masks, so the shadows need the same ones, and `shades`
  // and `mask` have to cover them.
  const GRect area = highlights.GetBounds();
  const auto write = [&](ChannelBuffer& channel, const auto& get_level) {
    const EffectBuffer<uint16_t> levels = shades.Map<uint16_t>(area, get_level);
    ConvertEffectToChannelWithToe(threshold, levels.GetRows(), mask.GetRowsFrom(area.Origin()), channel);
  };
  write(highlights, [&](uint16_t shade) { return Stretch(shade - split.highlights_from, split.highlight_gain); });
  write(shadows, [&](uint16_t shade) { return Stretch(split.shadows_from - shade, split.shadow_gain); });
}

HighlightsAndShadows ShadeToHighlightShadow8(const EffectBuffer<int32_t>& heights, const BevelLight& light,
                                             int32_t flat) {
  const EffectBuffer<uint16_t> shades = Shade(heights, light, flat, 1);
  // Splits at the middle of the scale, whatever the light's altitude. Shade 200 gives a highlight
  // of 146 and no shadow, 127 a shadow of 2. `flat` is on this scale too, unlike the light's own
  // flat shade, which is 256 times finer.
  return {shades.Map<uint8_t>(shades.GetBounds(), [](uint16_t shade) { return Clamp8(2 * (shade - 127)); }),
          shades.Map<uint8_t>(shades.GetBounds(), [](uint16_t shade) { return Clamp8(2 * (128 - shade)); })};
}
