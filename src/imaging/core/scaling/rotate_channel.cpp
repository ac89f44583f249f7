/*
 * Turns a channel about a point by combining quarter turns with three shears. The quarter turns
 * only move pixels about and so lose nothing; they come first and leave at most 45 degrees for the
 * shears, which resample row by row. The middle shear has to move columns, so it runs on a
 * transposed channel and is transposed back. All steps share one centre, which is what makes the
 * partial results fit together.
 */
#include "imaging/core/scaling/rotate_channel.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "foundation/rounding.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/pixels/channel_bands.h"
#include "imaging/core/scaling/axis_taps.h"
#include "imaging/core/scaling/transpose.h"
#include "imaging/suites/sample_math.h"

using Tamarind::Channel;
using Tamarind::EdgeMode;

namespace {

std::vector<uint8_t> Read(const Channel& channel, const GRect& rect, uint8_t fill = 0) {
  std::vector<uint8_t> pixels(size_t(rect.Area()));
  channel.ReadPixels(rect, pixels.data(), rect.Width(), 1, EdgeMode::kDefault, fill);
  return pixels;
}

Channel Mirror(const Channel& channel, bool left_right, bool top_bottom) {
  const GRect& bounds = channel.GetBounds();
  const auto mirror_band = [&](const GRect& band, uint8_t* result) {
    // Result rows count from the far end of the bounds. With bounds from 0 to 100, the band 0 to
    // 10 reads rows 90 to 100, and its row 0 then takes the last of them.
    const int32_t top = top_bottom ? bounds.top + bounds.bottom - band.bottom : band.top;
    const std::vector<uint8_t> pixels = Read(channel, {band.left, top, band.right, top + band.Height()});
    const ptrdiff_t width = band.Width();
    for (ptrdiff_t y = 0; y < band.Height(); ++y) {
      const uint8_t* row = pixels.data() + (top_bottom ? band.Height() - 1 - y : y) * width;
      // The row is reversed within the band's own width, so this relies on a band spanning the
      // full width of the bounds.
      left_right ? std::reverse_copy(row, row + width, result + y * width)
                 : std::copy_n(row, width, result + y * width);
    }
  };
  return Tamarind::MakeChannelInBands(bounds, mirror_band);
}

// With y growing downwards a positive angle turns clockwise: 90 degrees about the origin takes (1,
// 0) to (0, 1).
GPoint RotatePoint(GPoint point, GPoint center, double angle) {
  const double radians = angle * std::numbers::pi / 180, sine = std::sin(radians), cosine = std::cos(radians);
  const double dx = double(point.x) - center.x, dy = double(point.y) - center.y;
  return {RoundToLong(center.x + dx * cosine - dy * sine), RoundToLong(center.y + dx * sine + dy * cosine)};
}

// `turns` is 1 to 3. The result lies where the turn about `center` puts it.
Channel MakeQuarterTurns(const Channel& channel, int turns, GPoint center, bool more_follows) {
  const GRect& from = channel.GetBounds();
  // Transposing takes (x, y) to (y, x). Mirroring left to right then gives (-y, x), one turn
  // clockwise, and mirroring top to bottom gives (y, -x), three turns.
  Channel result = turns == 2 ? Mirror(channel, true, true) : Mirror(TransposeChannel(channel), turns == 1, turns == 3);
  const double angle = turns * 90;
  if (center == GPoint{} || more_follows) {
    // Opposite corners stay opposite, so the smaller coordinates of the two are the new origin.
    // The shears need this exact place, as they go on turning about the same centre.
    result.SetOrigin(
        RotatePoint(from.Origin(), center, angle).Min(RotatePoint({from.right, from.bottom}, center, angle)));
  } else {
    // A turn on its own is placed by its middle in whole pixels. A 101 by 51 channel at the
    // origin, turned once about (50, 25), lands at (25, -25); by its corners it would be (24,
    // -25).
    const GPoint middle = RotatePoint({(from.left + from.right) >> 1, (from.top + from.bottom) >> 1}, center, angle);
    result.SetOrigin(middle - GPoint{result.GetBounds().Width() / 2, result.GetBounds().Height() / 2});
  }
  return result;
}

// Moves each row sideways by `shear` times its distance from `center_y`.
Channel ShearRows(const Channel& channel, double shear, int32_t center_y, bool interpolate, uint8_t fill,
                  LProgressScope* progress) {
  const GRect& from = channel.GetBounds();
  const double top_shift = shear * (double(from.top) - center_y),
               bottom_shift = shear * (double(from.bottom) - center_y);
  // The shift is linear in y, so its extremes are at the top and bottom edges. Rounding outwards
  // keeps partly covered pixels.
  const GRect bounds{int32_t(std::floor(from.left + std::min(top_shift, bottom_shift))), from.top,
                     int32_t(std::ceil(from.right + std::max(top_shift, bottom_shift))), from.bottom};
  const auto shear_band = [&](const GRect& band, uint8_t* result) {
    constexpr int kPhases = 32;
    for (int32_t y = band.top; y < band.bottom; ++y, result += band.Width()) {
      const double start = band.left - shear * (y + 0.5 - center_y);  // where the row's first pixel comes from
      if (!interpolate) {
        const int32_t left = RoundToLong(start);
        channel.ReadPixels({left, y, left + band.Width(), y + 1}, result, band.Width(), 1, EdgeMode::kDefault, fill);
        continue;
      }
      const double whole = std::floor(start);
      // The fraction is cut down to one of 32 phases. A start of 10.4 gives phase 12 / 32, and the
      // first pixel's four taps are the source pixels 9 to 12.
      const auto weights = MakeCubicWeights(std::floor((start - whole) * kPhases) / kPhases);
      const int32_t left = int32_t(whole) - 1;
      const std::vector<uint8_t> row = Read(channel, {left, y, left + band.Width() + 3, y + 1}, fill);
      for (int32_t x = 0; x < band.Width(); ++x) {
        // Starting at half of one makes the final shift round to nearest instead of down.
        int32_t sum = AxisTaps::kWeightOne / 2;
        for (int32_t k = 0; k < 4; ++k) sum += row[size_t(x + k)] * weights[size_t(k)];
        result[x] = Clamp8(sum >> AxisTaps::kWeightBits);
      }
    }
  };
  return Tamarind::MakeChannelInBands(bounds, shear_band, progress);
}

}  // namespace

Channel RotateChannel(const Channel& channel, GPoint center, double angle, bool interpolate, uint8_t fill,
                      LProgressScope* progress) {
  angle = std::remainder(angle, 360);
  // 200 degrees has become -160 by now, whose nearest quarter is -2: two turns are made and 20
  // degrees remain. Adding 4 keeps the modulo from going negative.
  const int nearest_quarter = int(std::round(angle / 90));
  const int quarters = (nearest_quarter + 4) % 4;
  const double rest = angle - nearest_quarter * 90;
  Channel result = channel;
  if (channel.IsEmpty()) return result;
  if (quarters != 0) result = MakeQuarterTurns(channel, quarters, center, rest != 0);
  // The remainder above is exact, so a multiple of 90 leaves precisely 0 and skips the resampling.
  if (rest == 0) {
    if (progress) progress->SetProgress(1);
    return result;
  }

  const double radians = rest * std::numbers::pi / 180;
  LProgressScope first(progress, 1 / 3.0);
  // Shears by -tan(a / 2), sin(a) and -tan(a / 2), in this order, multiply out to a rotation by a.
  result = ShearRows(result, -std::tan(radians / 2), center.y, interpolate, fill, &first);
  LProgressScope second(progress, 2 / 3.0);
  result =
      TransposeChannel(ShearRows(TransposeChannel(result), std::sin(radians), center.x, interpolate, fill, &second));
  LProgressScope third(progress, 1);
  return ShearRows(result, -std::tan(radians / 2), center.y, interpolate, fill, &third);
}
