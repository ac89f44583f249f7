#include "imaging/pixels/scaling/rotate_channel.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "foundation/angle.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/rounding.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/scaling/axis_taps.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/scaling/plane_rotation.h"
#include "imaging/pixels/scaling/transpose.h"
#include "imaging/pixels/tiles/channel_bands.h"

using Tamarind::Channel;
using Tamarind::EdgeMode;

namespace {

GPoint RotatePoint(GPoint point, GPoint center, double angle) {
  const double radians = angle * std::numbers::pi / 180, sine = std::sin(radians), cosine = std::cos(radians);
  const double dx = double(point.x) - center.x, dy = double(point.y) - center.y;
  return {RoundToLong(center.x + dx * cosine - dy * sine), RoundToLong(center.y + dx * sine + dy * cosine)};
}

// `turns` is 1 to 3. The result lies where the turn about `center` puts it.
Channel MakeQuarterTurns(const Channel& channel, int turns, GPoint center) {
  const GRect& from = channel.GetBounds();
  const double angle = turns * 90;
  Channel result(
      RectFromPoints(RotatePoint(from.Origin(), center, angle), RotatePoint({from.right, from.bottom}, center, angle)));
  const CountedBlockRef source = MakePlaneSharingChannel(channel), turned = MakePlaneOnChannel(&result);
  CopyQuarterTurned(*source, *turned, GetPlaneBounds(*source), GetPlaneBounds(*turned),
                    NormalizeQuarterTurns(turns * kQuarterTurn).orientation);
  return result;
}

// Where a picture lies that is turned about a point of its own and no further: its middle goes round that point, to a
// whole pixel.
GPoint PlaceByMiddle(const GRect& from, const GRect& turned, GPoint center, double angle) {
  const GPoint middle = RotatePoint(CenterOf(from), center, angle);
  return middle - GPoint{turned.Width() / 2, turned.Height() / 2};
}

// Moves each row sideways by `shear` times its distance from `center_y`.
Channel ShearRows(const Channel& channel, double shear, int32_t center_y, bool interpolate, uint8_t fill,
                  LProgressScope* progress) {
  const GRect& from = channel.GetBounds();
  const double top_shift = shear * (double(from.top) - center_y),
               bottom_shift = shear * (double(from.bottom) - center_y);
  const GRect bounds{int32_t(std::floor(from.left + std::min(top_shift, bottom_shift))), from.top,
                     int32_t(std::ceil(from.right + std::max(top_shift, bottom_shift))), from.bottom};
  const auto shear_band = [&](const GRect& band, uint8_t* result) {
    constexpr int kPhases = 32;
    std::vector<uint8_t> row(size_t(band.Width()) + 3);
    for (int32_t y = band.top; y < band.bottom; ++y, result += band.Width()) {
      const double start = band.left - shear * (y + 0.5 - center_y);  // where the row's first pixel comes from
      if (!interpolate) {
        const int32_t left = RoundToLong(start);
        channel.ReadPixels({left, y, left + band.Width(), y + 1}, result, band.Width(), 1, EdgeMode::kDefault, fill);
        continue;
      }
      const double whole = std::floor(start);
      const auto weights = MakeCubicWeights(std::floor((start - whole) * kPhases) / kPhases);
      const int32_t left = int32_t(whole) - 1;
      channel.ReadPixels({left, y, left + int32_t(row.size()), y + 1}, row.data(), 0, 1, EdgeMode::kDefault, fill);
      for (int32_t x = 0; x < band.Width(); x += kMixedLines) {
        MixSamples(row.data() + x, 1, weights, std::min(kMixedLines, band.Width() - x), result + x);
      }
    }
  };
  return Tamarind::MakeChannelInBands(bounds, shear_band, progress);
}

}  // namespace

Channel RotateChannel(const Channel& channel, GPoint center, double angle, bool interpolate, uint8_t fill,
                      LProgressScope* progress) {
  angle = NormalizeAngleDegrees(angle);
  const int nearest_quarter = int(std::round(angle / 90));
  const int quarters = (nearest_quarter + 4) % 4;
  const double rest = angle - nearest_quarter * 90;
  Channel result = channel;
  if (channel.IsEmpty()) return result;
  if (quarters != 0) result = MakeQuarterTurns(channel, quarters, center);
  if (rest == 0) {
    if (quarters != 0 && center != GPoint{})
      result.SetOrigin(PlaceByMiddle(channel.GetBounds(), result.GetBounds(), center, angle));
    if (progress) progress->SetProgress(1);
    return result;
  }

  const double radians = rest * std::numbers::pi / 180;
  LProgressScope first(progress, 1 / 3.0);
  result = ShearRows(result, -std::tan(radians / 2), center.y, interpolate, fill, &first);
  LProgressScope second(progress, 2 / 3.0);
  result =
      TransposeChannel(ShearRows(TransposeChannel(result), std::sin(radians), center.x, interpolate, fill, &second));
  LProgressScope third(progress, 1);
  return ShearRows(result, -std::tan(radians / 2), center.y, interpolate, fill, &third);
}
