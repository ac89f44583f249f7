/*
 * Builds a piecewise cubic from points and evaluates it. Knots are gathered first, then inner
 * corners are doubled and the list is cut into runs of growing x, each of which gets its slopes by
 * itself. Evaluation finds the segment around x and blends its two ends by their values and
 * slopes, so slopes must be computed, and eased if wanted, before the first call.
 */
#include "imaging/core/styles/contour_spline.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "foundation/exceptions.h"
#include "foundation/rounding.h"

void ContourSpline::AddPoint(double x, double y, bool smooth) {
  NanoTrellis::Require(count_ < kCapacity);
  knots_[count_++] = {.x = x, .y = y, .smooth = smooth};
}

void ContourSpline::ComputeSlopes() {
  // Doubling comes first, because the equal x of the two copies is what cuts the runs apart.
  DoubleCornerPoints();
  ForEachRun(SolveSlopes);
}

void ContourSpline::EaseSlopesTowardDiagonal() { ForEachRun(EaseSlopes); }

double ContourSpline::Evaluate(double x) const {
  NanoTrellis::Require(count_ > 0);
  if (x <= knots_[0].x) return knots_[0].y;
  // Written as a negation so that a NaN ends here too, instead of reaching the search below.
  if (!(x < knots_[count_ - 1].x)) return knots_[count_ - 1].y;
  size_t next = 1;
  while (x > knots_[next].x) ++next;

  const Knot &left = knots_[next - 1], &right = knots_[next];
  // The search leaves x above left.x and at most at right.x, so the width is positive even beside
  // a doubled corner.
  const double width = right.x - left.x, t = (x - left.x) / width, u = (right.x - x) / width;
  // A cubic Hermite blend. From (0, 0) to (100, 100) with both slopes 1, x = 25 gives 14.0625 +
  // 10.9375 = 25.
  return u * u * ((2 - u + t) * left.y + t * width * left.slope) +
         t * t * ((2 - t + u) * right.y - u * width * right.slope);
}

int16_t ContourSpline::EvaluateRounded(double x) const { return RoundTo<int16_t>(Evaluate(x)); }

// A corner has two slopes: one copy of it ends a run, the other starts the next.
void ContourSpline::DoubleCornerPoints() {
  const ContourSpline single = *this;
  count_ = 0;
  for (size_t i = 0; i < single.count_; ++i) {
    const Knot& knot = single.knots_[i];
    AddPoint(knot.x, knot.y, knot.smooth);
    if (!knot.smooth && i > 0 && i + 1 < single.count_) AddPoint(knot.x, knot.y, knot.smooth);
  }
}

void ContourSpline::ForEachRun(void (*work)(Run)) {
  size_t start = 0;
  // Going on to count_ itself closes the last run. Knots at 0, 100, 100 and 255 give two runs of
  // two; a lone knot has no segment and is passed over.
  for (size_t end = 1; end <= count_; ++end) {
    if (end < count_ && knots_[end].x > knots_[end - 1].x) continue;
    if (end - start >= 2) work(Run(knots_).subspan(start, end - start));
    start = end;
  }
}

double ContourSpline::Secant(Run run, size_t segment) {
  return (run[segment + 1].y - run[segment].y) / (run[segment + 1].x - run[segment].x);
}

// Equal curvature on both sides of each knot, and none at the ends, gives one equation for each knot:
//   before * slope[i - 1] + slope[i] + after * slope[i + 1] = 1.5 * estimate
// They are solved by eliminating forwards and substituting backwards.
void ContourSpline::SolveSlopes(Run run) {
  const size_t last = run.size() - 1;
  if (last == 1) {
    // With two knots the curve is a straight line.
    run[0].slope = run[1].slope = Secant(run, 0);
    return;
  }
  // The first knot has no neighbour before it, so its equation is slope[0] + 0.5 * slope[1] = 1.5
  // * secant.
  std::array<double, kCapacity> share_of_next{0.5};
  run[0].slope = 1.5 * Secant(run, 0);
  for (size_t i = 1; i <= last; ++i) {
    double before = 0.5, after = 0, estimate = Secant(run, i - 1);
    if (i < last) {
      const double left = run[i].x - run[i - 1].x, right = run[i + 1].x - run[i].x;
      // Each neighbour is weighted by the width on the other side, so the nearer one counts more.
      // Widths of 50 and 150 give 0.375 before and 0.125 after.
      before = right / (2 * (left + right));
      after = left / (2 * (left + right));
      estimate = (Secant(run, i) * left + estimate * right) / (left + right);
    }
    // The shares never exceed 0.5, so the pivot stays at 0.75 or more and can't vanish.
    const double pivot = 1 - before * share_of_next[i - 1];
    share_of_next[i] = after / pivot;
    run[i].slope = (1.5 * estimate - before * run[i - 1].slope) / pivot;
  }
  for (size_t i = last; i-- > 0;) run[i].slope -= share_of_next[i] * run[i + 1].slope;
}

void ContourSpline::EaseSlopes(Run run) {
  const size_t last = run.size() - 1;
  // Zero for a segment parallel to the diagonal, and 45 degrees for a secant of 0 or 2.
  const auto angle = [run](size_t segment) { return std::atan(std::abs(Secant(run, segment) - 1)); };
  for (size_t i = 0; i <= last; ++i) {
    double kept = 0;
    if (i == 0 || i == last) {
      kept = std::min(angle(i == 0 ? 0 : last - 1) / (std::numbers::pi / 4), 1.0);
    } else if (const double wider = std::max(angle(i - 1), angle(i)); wider > 0) {
      // Secants of 1.5 and 2 have angles of about 26.6 and 45 degrees, so 0.59 of the slope's
      // distance from 1 is kept. If both segments are parallel to the diagonal, nothing is kept
      // and the slope becomes 1.
      kept = std::min(angle(i - 1), angle(i)) / wider;
    }
    run[i].slope = 1 + (run[i].slope - 1) * kept;
  }
}
