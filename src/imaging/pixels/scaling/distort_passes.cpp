#include "imaging/pixels/scaling/distort_passes.h"

#include <algorithm>

#include "imaging/pixels/scaling/plane_rotation.h"
#include "imaging/pixels/scaling/plane_scaler.h"
#include "imaging/pixels/scaling/segment_pass.h"
#include "imaging/suites/progress_steps.h"
#include "imaging/suites/support_error.h"

namespace {

// Only the lines that the source reaches.
MixedChannels RunDistortPass(const DistortPass& pass, const MixedChannels& source, const VRect& target,
                             Interpolation interpolation, Background background) {
  const VRect from = AsRows(pass.ClipToSource(BoundsOf(source), target), pass.horizontal);
  VRect to = AsRows(target, pass.horizontal);
  if (from.IsEmpty() || to.IsEmpty()) return MixedChannels(source.size());
  to.top = from.top + pass.shift;
  to.bottom = from.bottom + pass.shift;

  if (const auto* law = std::get_if<PerspectiveLaw>(&pass.law)) {
    const ResizeTable table =
        MakeAxisResizeTable(law->weight0, law->weight1,
                            {from.left, from.right, to.left, to.right, law->target, law->source}, interpolation);
    return ScaleLinesPass(pass.horizontal, source, AsRows(to, pass.horizontal), -int64_t{pass.shift}, table,
                          background);
  }
  const TrapezoidLaw& law = std::get<TrapezoidLaw>(pass.law);
  const Interval first{law.Map(to.top, from.left), law.Map(to.top, from.right)};
  const Interval last{law.Map(to.bottom, from.left), law.Map(to.bottom, from.right)};
  const Segments segments{AsRows(from, pass.horizontal),
                          AsRows(to, pass.horizontal),
                          {first.start - to.left, last.start - to.left},
                          {first.Length(), last.Length()}};
  return ShearLinesPass(pass.horizontal, source, segments, interpolation, background, true);
}

// The last step is the result, which may be larger than those in between.
bool IsTooBig(const DistortPlan& plan) {
  if (plan.steps.empty()) return false;
  return std::max(plan.area.Height(), plan.area.Width()) > kLongestLine ||
         std::any_of(plan.steps.begin(), plan.steps.end() - 1,
                     [](const VRect& step) { return QuadTooBig(FloatRect::From(step)); });
}

}  // namespace

MixedChannels RunDistortPasses(const PassProgram& program, MixedChannels source, const VRect& bounds,
                               Interpolation interpolation, Background background, uint8_t fill) {
  const VRect from = BoundsOf(source);
  const DistortPlan plan = program.PlanSteps(from, bounds);
  if (from.IsEmpty() || plan.area.IsEmpty()) return MixedChannels(source.size());
  if (IsTooBig(plan)) ThrowVDSupportError(SupportError::kShapeTooBig);

  const bool is_turned = program.orientation != Orientation{};
  const int64_t total = std::ssize(program.passes) + is_turned;
  int64_t done = 0;
  if (is_turned) {
    VDProgressScope::StepCurrentByCount(1, done, total);
    source = CopyQuarterTurned(source, program.Orient(from), program.orientation);
    VDProgressScope::PopSubRange();
  }
  for (size_t i = 0; i < program.passes.size(); ++i) {
    VDProgressScope::StepCurrentByCount(1, done, total);
    const VRect& step = plan.steps[i];
    source = FitTo(step, RunDistortPass(program.passes[i], source, step, interpolation, background), fill);
    VDProgressScope::PopSubRange();
  }
  return source;
}
