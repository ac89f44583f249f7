#include "imaging/pixels/scaling/plane_rotation.h"

#include <algorithm>
#include <cmath>

#include "foundation/exceptions.h"
#include "imaging/pixels/scaling/segment_pass.h"
#include "imaging/suites/progress_steps.h"

namespace {

// Two shears, for an eighth of a turn at most. The pixel (x, y) comes to (x·c - y·s, x·s + y·c) + corner.
MixedChannels RotateSlightly(const MixedChannels& source, const VRect& to, int32_t angle, Interpolation interpolation,
                             Background background, std::optional<FloatPoint> inset) {
  const VRect from = BoundsOf(source);
  const double c = std::cos(HundredthsToRadians(angle)), s = std::sin(HundredthsToRadians(angle));
  if (!inset) inset = FloatPoint{.v = s > 0 ? (from.Width() * c + from.Height() * s - to.Width()) * s / c : 0};
  const FloatPoint corner = *inset + FloatPoint{std::max(-s, 0.0) * from.Width(), std::max(s, 0.0) * from.Height()};

  const VRect halfway{0, 0, from.Height(), to.Width()};
  StVDProgressStep step(0.5);
  const MixedChannels between =
      ShearRows(source, from, halfway, {corner.h, corner.h - s * from.Height()}, {c, c}, interpolation, background);
  step.Close();
  const auto column_start = [&](double h) { return corner.v + (h - corner.h) * s / c; };
  return ShearColumns(between, halfway, to, {column_start(0), column_start(to.Width())}, {1 / c, 1 / c}, interpolation,
                      background);
}

}  // namespace

MixedChannels CopyQuarterTurned(const MixedChannels& source, const VRect& target, Orientation orientation) {
  const VRect bounds = BoundsOf(source);
  NanoTrellis::Require(AsRows(bounds, !orientation.transpose).GetSize() == target.GetSize());
  const Orientation back = orientation.Inverse();
  return MakeInBands(source.size(), target, true, false, [&](const VRect& band, uint8_t* result) {
    const VRect from = OrientRect(band, target, bounds.TopLeft(), back);
    const ptrdiff_t rows = band.Height(), width = band.Width();
    for (const Tamarind::Channel& channel : source) {
      const std::vector<uint8_t> read = ReadBand(channel, from, back.transpose, 0);
      for (ptrdiff_t v = 0; v < rows; ++v, result += width) {
        const uint8_t* row = read.data() + (back.mirror_v ? rows - 1 - v : v) * width;
        back.mirror_h ? std::reverse_copy(row, row + width, result) : std::copy(row, row + width, result);
      }
    }
  });
}

MixedChannels RotatePlane(const MixedChannels& source, const VRect& target, int32_t angle, Interpolation interpolation,
                          Background background, std::optional<FloatPoint> inset) {
  const auto [orientation, rest] = NormalizeQuarterTurns(angle);
  if (rest == 0) return CopyQuarterTurned(source, target, orientation);
  if (orientation == Orientation{}) return RotateSlightly(source, target, rest, interpolation, background, inset);
  StVDProgressStep step(0.1);
  const VRect from = BoundsOf(source);
  const MixedChannels turned = CopyQuarterTurned(source, OrientRect(from, from, {}, orientation), orientation);
  step.Close();
  return RotateSlightly(turned, target, rest, interpolation, background, inset);
}
