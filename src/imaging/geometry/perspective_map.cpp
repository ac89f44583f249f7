/*
 * Maps positions along one axis between a true interval and the same interval seen in perspective.
 * Each mapping turns a position into a share, counts it from the near end, applies the ratio and
 * turns it back. Both ends stay fixed and only the points between them shift.
 */
#include "imaging/geometry/perspective_map.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kTiny = 1e-6;

// Converts between shares from the start of an interval and shares from its near end, both ways.
double FromNearEnd(Perspective perspective, double share) { return perspective.reversed ? 1 - share : share; }

// Inverts the formula in PerspectiveMap. With ratio 3, a seen share of 0.75 gives 0.75 / (3 - 1.5)
// = 0.5. From 0 to 1 the divisor is at least 1, so the limit acts only beyond the interval.
double Unproject(Perspective perspective, double seen, double least_divisor) {
  const double u = FromNearEnd(perspective, seen), ratio = perspective.ratio;
  return FromNearEnd(perspective, u / std::max(ratio - (ratio - 1) * u, least_divisor));
}

}  // namespace

double Remap(double x0, double y0, double x1, double y1, double x) {
  return std::abs(x1 - x0) < kTiny ? (y0 + y1) / 2 : y0 + (y1 - y0) * (x - x0) / (x1 - x0);
}

double Perspective::MapFraction(double seen) const { return IsLinear() ? seen : Unproject(*this, seen, 0.01); }

Perspective PerspectiveRatio(double weight0, double weight1) {
  const double first = std::abs(weight0), second = std::abs(weight1);
  // Also catches two zero weights, which would divide by zero below.
  if (first == second) return {};
  // Weights 1 and 3 give a share of 0.75 and ratio 3, reversed. The cap of 0.875 holds the ratio
  // to 7, even if one weight is 0.
  const double share = std::min(std::max(first, second) / (first + second), 0.875);
  return {second > first, share / (1 - share)};
}

double PerspectiveMap(double x, Interval source, Interval seen, Perspective perspective) {
  const double u = FromNearEnd(perspective, source.FractionAt(x)), ratio = perspective.ratio;
  return seen.At(FromNearEnd(perspective, ratio * u / std::max((ratio - 1) * u + 1, 0.0625)));
}

double InversePerspectiveMap(double x, Interval source, Interval seen, Perspective perspective) {
  return source.At(Unproject(perspective, seen.FractionAt(x), kTiny));
}

// The share at which the divisor in Unproject reaches 0: 1.5 for ratio 3. For ratio 1 it lands a
// million lengths away instead of dividing by zero.
double PerspectiveLimit(Interval seen, Perspective perspective) {
  return seen.At(FromNearEnd(perspective, perspective.ratio / std::max(perspective.ratio - 1, kTiny)));
}
