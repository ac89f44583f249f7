#include "imaging/pixels/scaling/rotate_channel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/angle.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/rounding.h"
#include "imaging/pixels/scaling/axis_taps.h"
#include "imaging/pixels/scaling/mix_band.h"
#include "imaging/pixels/scaling/mix_samples.h"
#include "imaging/pixels/scaling/plane_rotation.h"
#include "imaging/suites/progress_steps.h"

using Tamarind::Channel;

namespace {

GPoint RotatePoint(GPoint point, GPoint center, double angle) {
  const double radians = angle * std::numbers::pi / 180, sine = std::sin(radians), cosine = std::cos(radians);
  const double dx = double(point.x) - center.x, dy = double(point.y) - center.y;
  return {RoundToLong(center.x + dx * cosine - dy * sine), RoundToLong(center.y + dx * sine + dy * cosine)};
}

// `turns` is 1 to 3. Its corners go round the centre. But when it is turned no further, and about a point of its own,
// its middle does, to a whole pixel.
MixedChannels MakeQuarterTurns(const MixedChannels& source, int turns, GPoint center, bool is_last) {
  const GRect from = source.back().GetBounds();
  const auto turn = [&](GPoint point) { return RotatePoint(point, center, turns * 90); };
  GRect to = RectFromPoints(turn(from.Origin()), turn({from.right, from.bottom}));
  if (is_last && center != GPoint{})
    to = GRect::FromSize(to.Width(), to.Height())
             .MovedBy(turn(CenterOf(from)) - GPoint{to.Width() / 2, to.Height() / 2});
  return CopyQuarterTurned(source, ToVRect(to), NormalizeQuarterTurns(turns * kQuarterTurn).orientation);
}

// Moves each row sideways by `shear` times its distance from `center`; or each column, up and down.
MixedChannels Shear(bool horizontal, const MixedChannels& source, double shear, int32_t center, bool interpolate,
                    uint8_t fill) {
  const VRect from = AsRows(BoundsOf(source), horizontal);
  const auto shift_at = [&](double line) { return shear * (line - center); };
  const auto [least, most] = std::minmax({shift_at(from.top), shift_at(from.bottom)});
  const VRect to{from.top, int32_t(std::floor(from.left + least)), from.bottom, int32_t(std::ceil(from.right + most))};
  const auto shear_band = [&](const VRect& band, uint8_t* result) {
    const VRect rows = AsRows(band, horizontal);
    const auto [first, last] = std::minmax({rows.left - shift_at(rows.top), rows.left - shift_at(rows.bottom)});
    const VRect read{rows.top, int32_t(std::floor(first)) - 1, rows.bottom,
                     int32_t(std::ceil(last)) + rows.Width() + 2};
    const auto shear_rows = [&](const auto* samples, Background, auto* moved) {
      constexpr int kPhases = 32;
      for (int32_t y = rows.top; y < rows.bottom; ++y, samples += read.Width(), moved += rows.Width()) {
        const double start = rows.left - shift_at(y + 0.5), whole = std::floor(start);
        if (!interpolate) {
          std::copy_n(samples + RoundToLong(start) - read.left, rows.Width(), moved);
          continue;
        }
        const auto weights = MakeCubicWeights(std::floor((start - whole) * kPhases) / kPhases);
        const auto* const taps = samples + int32_t(whole) - 1 - read.left;
        for (int32_t x = 0; x < rows.Width(); x += kMixedLines)
          MixSamples(taps + x, 1, weights, std::min(kMixedLines, rows.Width() - x), moved + x);
      }
    };
    MixBand(source, fill, AsRows(read, horizontal), !horizontal, result, size_t(band.Area()), shear_rows);
  };
  return MakeInBands(source.size(), AsRows(to, horizontal), horizontal, !horizontal, shear_band);
}

MixedChannels Rotate(MixedChannels pixels, GPoint center, double angle, bool interpolate, uint8_t fill,
                     LProgressScope* progress) {
  if (BoundsOf(pixels).IsEmpty()) return pixels;
  angle = NormalizeAngleDegrees(angle);
  const int nearest_quarter = int(std::round(angle / 90)), quarters = (nearest_quarter + 4) % 4;
  const double rest = angle - nearest_quarter * 90, radians = rest * std::numbers::pi / 180;
  const VDProgressScope scope(progress);
  if (quarters != 0) pixels = MakeQuarterTurns(pixels, quarters, center, rest == 0);
  for (int done = 0; rest != 0 && done < 3;) {
    const bool horizontal = done != 1;
    VDProgressScope::StepCurrentByCount(1, done, 3);
    pixels = Shear(horizontal, pixels, horizontal ? -std::tan(radians / 2) : std::sin(radians),
                   horizontal ? center.y : center.x, interpolate, fill);
    VDProgressScope::PopSubRange();
  }
  if (progress) progress->SetProgress(1);
  return pixels;
}

}  // namespace

Channel RotateChannel(const Channel& channel, GPoint center, double angle, bool interpolate, uint8_t fill,
                      LProgressScope* progress) {
  return Rotate({channel}, center, angle, interpolate, fill, progress).front();
}

void RotatePixels(Tamarind::ImageTileArray& image, GPoint center, double angle, bool interpolate,
                  LProgressScope* progress) {
  if (interpolate && image.HasAlpha())
    return image.SetChannels(Rotate(image.GetChannels(), center, angle, true, 0, progress));
  const auto rotate = [&](Channel& channel, uint8_t edge_value, LProgressScope& step) {
    channel = RotateChannel(channel, center, angle, interpolate, edge_value, &step);
  };
  image.ProcessChannels(rotate, progress);
}
