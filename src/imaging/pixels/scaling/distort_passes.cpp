#include "imaging/pixels/scaling/distort_passes.h"

#include <algorithm>

#include "imaging/pixels/scaling/mixed_pixels.h"
#include "imaging/pixels/scaling/plane_rotation.h"
#include "imaging/pixels/scaling/plane_scaler.h"
#include "imaging/pixels/scaling/segment_pass.h"
#include "imaging/suites/progress_steps.h"
#include "imaging/suites/support_error.h"

namespace {

void RunDistortPass(const DistortPass& pass, const PixelPlane& source, PixelPlane& destination, const VRect& target,
                    Interpolation interpolation, Background background, uint8_t fill) {
  const VRect from = AsRows(pass.ClipToSource(GetPlaneBounds(source), target), pass.horizontal);
  VRect to = AsRows(target, pass.horizontal);
  if (from.IsEmpty() || from.Height() != to.Height()) FillPlaneRect(destination, target, fill);
  if (from.IsEmpty() || to.IsEmpty()) return;
  to.top = from.top + pass.shift;
  to.bottom = from.bottom + pass.shift;

  if (const auto* law = std::get_if<PerspectiveLaw>(&pass.law)) {
    const ResizeTable table =
        MakeAxisResizeTable(law->weight0, law->weight1,
                            {from.left, from.right, to.left, to.right, law->target, law->source}, interpolation);
    return ScaleLinesPass(pass.horizontal, source, destination, AsRows(to, pass.horizontal), -int64_t{pass.shift},
                          table, background);
  }
  const TrapezoidLaw& law = std::get<TrapezoidLaw>(pass.law);
  const Interval first{law.Map(to.top, from.left), law.Map(to.top, from.right)};
  const Interval last{law.Map(to.bottom, from.left), law.Map(to.bottom, from.right)};
  const Segments segments{AsRows(from, pass.horizontal),
                          AsRows(to, pass.horizontal),
                          {first.start - to.left, last.start - to.left},
                          {first.Length(), last.Length()}};
  ShearLinesPass(pass.horizontal, source, destination, segments, interpolation, background, true);
}

// The last step is the caller's plane, which may be larger than those in between.
bool IsTooBig(const DistortPlan& plan) {
  if (plan.steps.empty()) return false;
  return std::max(plan.area.Height(), plan.area.Width()) > kLongestLine ||
         std::any_of(plan.steps.begin(), plan.steps.end() - 1,
                     [](const VRect& step) { return QuadTooBig(FloatRect::From(step)); });
}

}  // namespace

void RunDistortPasses(const PassProgram& program, const CountedBlockRef& source, const VRect& source_rect,
                      PixelPlane& destination, Interpolation interpolation, Background background, uint8_t fill) {
  const DistortPlan plan = program.PlanSteps(source_rect, GetPlaneBounds(destination));
  if (plan.area.IsEmpty()) return;
  if (IsTooBig(plan)) ThrowVDSupportError(SupportError::kShapeTooBig);

  const bool is_turned = program.orientation != Orientation{};
  const int64_t total = std::ssize(program.passes) + is_turned;
  int64_t done = 0;
  CountedBlockRef current = MakeViewPlane(source, source_rect);
  if (is_turned) {
    VDProgressScope::StepCurrentByCount(1, done, total);
    const VRect turned = program.Orient(source_rect);
    current = MakePlaneBetween(*source, turned);
    CopyQuarterTurned(*source, *current, source_rect, turned, program.orientation);
    VDProgressScope::PopSubRange();
  }
  if (program.passes.empty()) return CopyPlaneRect(destination, *current, plan.area);
  for (size_t i = 0; i < program.passes.size(); ++i) {
    VDProgressScope::StepCurrentByCount(1, done, total);
    const CountedBlockRef next = i + 1 < program.passes.size() ? MakePlaneBetween(*source, plan.steps[i]) : nullptr;
    RunDistortPass(program.passes[i], *current, next ? *next : destination, plan.steps[i], interpolation, background,
                   fill);
    current = next;
    VDProgressScope::PopSubRange();
  }
}
