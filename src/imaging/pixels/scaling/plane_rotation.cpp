#include "imaging/pixels/scaling/plane_rotation.h"

#include <algorithm>
#include <cmath>

#include "foundation/exceptions.h"
#include "imaging/pixels/scaling/mixed_pixels.h"
#include "imaging/pixels/scaling/segment_pass.h"
#include "imaging/suites/progress_steps.h"

namespace {

// Two shears, for an eighth of a turn at most. The pixel (x, y) comes to (x·c - y·s, x·s + y·c) + corner.
void RotateSlightly(const PixelPlane& source, PixelPlane& destination, int32_t angle, Interpolation interpolation,
                    Background background, std::optional<FloatPoint> inset) {
  const VRect from = GetPlaneBounds(source), to = GetPlaneBounds(destination);
  const double c = std::cos(HundredthsToRadians(angle)), s = std::sin(HundredthsToRadians(angle));
  if (!inset) inset = FloatPoint{.v = s > 0 ? (from.Width() * c + from.Height() * s - to.Width()) * s / c : 0};
  const FloatPoint corner = *inset + FloatPoint{std::max(-s, 0.0) * from.Width(), std::max(s, 0.0) * from.Height()};

  const VRect halfway{0, 0, from.Height(), to.Width()};
  const CountedBlockRef between = MakePlaneBetween(source, halfway);
  StVDProgressStep step(0.5);
  ShearRows(source, *between, from, halfway, {corner.h, corner.h - s * from.Height()}, {c, c}, interpolation,
            background);
  step.Close();
  const auto column_start = [&](double h) { return corner.v + (h - corner.h) * s / c; };
  ShearColumns(*between, destination, halfway, to, {column_start(0), column_start(to.Width())}, {1 / c, 1 / c},
               interpolation, background);
}

}  // namespace

void CopyQuarterTurned(const PixelPlane& source, PixelPlane& destination, const VRect& source_rect, const VRect& target,
                       Orientation orientation) {
  NanoTrellis::Require(GetPlaneBounds(source).Contains(source_rect) && GetPlaneBounds(destination).Contains(target) &&
                       AsRows(source_rect, !orientation.transpose).GetSize() == target.GetSize());
  const std::vector<Tamarind::Channel> planes = PlanesToChannels(source);
  const Orientation back = orientation.Inverse();
  WriteInBands(destination, target, true, false, [&](const VRect& band, uint8_t* result) {
    const VRect from = OrientRect(band, target, source_rect.TopLeft(), back);
    const ptrdiff_t rows = band.Height(), width = band.Width();
    for (const Tamarind::Channel& plane : planes) {
      const std::vector<uint8_t> read = ReadBand(plane, from, back.transpose, 0);
      for (ptrdiff_t v = 0; v < rows; ++v, result += width) {
        const uint8_t* row = read.data() + (back.mirror_v ? rows - 1 - v : v) * width;
        back.mirror_h ? std::reverse_copy(row, row + width, result) : std::copy(row, row + width, result);
      }
    }
  });
}

void RotatePlane(const PixelPlane& source, PixelPlane& destination, int32_t angle, Interpolation interpolation,
                 Background background, std::optional<FloatPoint> inset) {
  const auto [orientation, rest] = NormalizeQuarterTurns(angle);
  const VRect from = GetPlaneBounds(source);
  if (rest == 0) return CopyQuarterTurned(source, destination, from, GetPlaneBounds(destination), orientation);
  if (orientation == Orientation{}) return RotateSlightly(source, destination, rest, interpolation, background, inset);
  const CountedBlockRef turned = MakePlaneBetween(source, OrientRect(from, from, {}, orientation));
  StVDProgressStep step(0.1);
  CopyQuarterTurned(source, *turned, from, GetPlaneBounds(*turned), orientation);
  step.Close();
  RotateSlightly(*turned, destination, rest, interpolation, background, inset);
}
