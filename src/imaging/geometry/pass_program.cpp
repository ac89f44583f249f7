/*
 * Carries points and rectangles through an orientation and then a chain of passes, and plans which
 * rectangle each pass has to write. Vertical passes swap the axes on the way in and out, so the
 * laws deal only with rows. Planning runs forwards to find what the source reaches, then backwards
 * to drop lines that nothing later needs.
 */
#include "imaging/geometry/pass_program.h"

#include <algorithm>

namespace {

constexpr double kBeforeHorizon = 0.1;  // nothing comes closer
// Margin that `PlanSteps` leaves around the bounds of the mapped corners.
constexpr int32_t kKernelReach = 10;

// In the functions below the lines are rows.

void SetColumns(VRect& rect, Interval columns) {
  rect.left = FloorAndClampToLong(columns.start + 0.5);
  rect.right = FloorAndClampToLong(columns.end + 0.5);
  // Narrow results are widened to a column at least: 3.1 to 3.4 rounds to 3 and 3, and becomes 3
  // to 4.
  if (!rect.IsEmpty()) return;
  rect.left = FloorAndClampToLong(columns.start);
  rect.right = CeilAndClampToLong(std::max(rect.left + 1.0, columns.end));
}

double MapColumn(const PerspectiveLaw& law, FloatPoint point) {
  const Perspective perspective = law.GetPerspective();
  const double h = law.Map(point.h), horizon = PerspectiveLimit(law.target, perspective);
  if (perspective.IsLinear()) return h;
  // Reversed perspective has its horizon on the low side, so there the limit is a lower one.
  return perspective.reversed ? std::max(h, horizon + kBeforeHorizon) : std::min(h, horizon - kBeforeHorizon);
}

double MapColumn(const TrapezoidLaw& law, FloatPoint point) { return law.Map(point.v, point.h); }

void MapColumns(const PerspectiveLaw& law, VRect& rect) {
  const Interval columns{law.Map(rect.left), law.Map(rect.right)};
  SetColumns(rect, columns);
  const Perspective perspective = law.GetPerspective();
  if (perspective.IsLinear()) return;
  const double horizon = PerspectiveLimit(law.target, perspective);
  if (perspective.reversed) {
    // Rounds away from the horizon. If nothing is left, the other edge moves so that a column
    // remains on the near side.
    rect.left = std::max(rect.left, CeilAndClampToLong(horizon + kBeforeHorizon));
    if (rect.IsEmpty()) rect.right = CeilAndClampToLong(std::max(rect.left + 1.0, columns.end));
  } else {
    // With the horizon at 100 the right edge stops at 99.
    rect.right = std::min(rect.right, FloorAndClampToLong(horizon - kBeforeHorizon));
    if (rect.IsEmpty()) rect.left = FloorAndClampToLong(std::min(rect.right - 1.0, columns.start));
  }
}

void MapColumns(const TrapezoidLaw& law, VRect& rect) {
  Quad corners = RectToQuad(FloatRect::From(rect));
  // Edges are straight, so the extreme columns lie at corners.
  for (FloatPoint& corner : corners) corner.h = MapColumn(law, corner);
  const FloatRect bounds = QuadBounds(corners);
  SetColumns(rect, {bounds.left, bounds.right});
}

// `by` has 64 bits so that a caller can negate any 32-bit shift, and the sums saturate instead of
// wrapping.
VRect ShiftRows(VRect rect, int64_t by) {
  rect.top = Saturate<int32_t>(rect.top + by);
  rect.bottom = Saturate<int32_t>(rect.bottom + by);
  return rect;
}

VPoint GetOrigin(const PassProgram& program) { return AsRows(program.frame, !program.orientation.transpose).TopLeft(); }

}  // namespace

FloatPoint DistortPass::MapPoint(FloatPoint point) const {
  const auto as_rows = [this](FloatPoint p) { return horizontal ? p : FloatPoint{p.h, p.v}; };
  point = as_rows(point);
  // The shift comes before the law, because a trapezoid's lines are counted after it.
  point.v += shift;
  point.h = std::visit([&](const auto& own) { return MapColumn(own, point); }, law);
  return as_rows(point);
}

VRect DistortPass::MapRect(const VRect& rect) const {
  VRect rows = ShiftRows(AsRows(rect, horizontal), shift);
  std::visit([&](const auto& own) { MapColumns(own, rows); }, law);
  return AsRows(rows, horizontal);
}

VRect DistortPass::ClipToSource(const VRect& rect, const VRect& destination) const {
  // Undoes the shift: with a shift of 5, destination rows 20 to 30 need source rows 15 to 25.
  // Columns stay whole, since a sample may come from anywhere along its row.
  const VRect needed = ShiftRows(AsRows(destination, horizontal), -int64_t{shift});
  VRect rows = AsRows(rect, horizontal);
  rows.top = std::max(rows.top, needed.top);
  rows.bottom = std::min(rows.bottom, needed.bottom);
  return AsRows(rows, horizontal);
}

FloatPoint PassProgram::Orient(FloatPoint point) const {
  return OrientPoint(point, FloatRect::From(frame), FloatPoint::From(GetOrigin(*this)), orientation);
}

VRect PassProgram::Orient(const VRect& rect) const { return OrientRect(rect, frame, GetOrigin(*this), orientation); }

FloatPoint PassProgram::MapPoint(FloatPoint point) const {
  point = Orient(point);
  for (const DistortPass& pass : passes) point = pass.MapPoint(point);
  return point;
}

VRect PassProgram::MapRect(const VRect& rect) const {
  VRect mapped = Orient(rect);
  for (const DistortPass& pass : passes) mapped = pass.MapRect(mapped);
  return mapped;
}

DistortPlan PassProgram::PlanSteps(const VRect& source, const VRect& destination) const {
  DistortPlan plan{.steps = {}, .area = Orient(source)};
  // A rectangle's bounds grow from pass to pass; the source's corners tell how much of that is empty.
  Quad corners = RectToQuad(FloatRect::From(plan.area));
  for (const DistortPass& pass : passes) {
    for (FloatPoint& corner : corners) corner = pass.MapPoint(corner);
    // Bounding the bounds again in each pass would add empty corners, so the area is cut to the
    // box around the four corners, which are mapped exactly and not rounded between passes.
    plan.area = pass.MapRect(plan.area).Intersection(OutsetRect(QuadBounds(corners).GetEnclosingVRect(), kKernelReach));
    plan.steps.push_back(plan.area);
  }
  plan.area = plan.area.Intersection(destination);
  // Without passes `steps` is empty and has no back; the area is then the oriented source within
  // the destination.
  if (!passes.empty()) plan.steps.back() = plan.area;
  // Runs from the last pass down, as each step is cut by the one after it, which must be final by
  // then. With three passes, step 1 is cut by step 2, then step 0 by step 1.
  for (size_t i = passes.size(); i-- > 1;) plan.steps[i - 1] = passes[i].ClipToSource(plan.steps[i - 1], plan.steps[i]);
  return plan;
}
