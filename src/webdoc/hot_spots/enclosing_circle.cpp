#include "webdoc/hot_spots/enclosing_circle.h"

#include <cmath>
#include <span>
#include <utility>

#include "foundation/random.h"

namespace {

using Points = std::span<const GPoint>;

bool Holds(const Circle& circle, GPoint point) {
  constexpr double kRoundingError = 1e-7;
  const double x = point.x - circle.x, y = point.y - circle.y, reach = circle.radius + kRoundingError;
  return x * x + y * y <= reach * reach;
}

Circle OnDiameter(GPoint a, GPoint b) {
  return {(double(a.x) + b.x) / 2, (double(a.y) + b.y) / 2, a.DistanceTo(b) / 2};
}

// The circle through three points. For points on one line, it is the one on the outer two.
Circle Through(GPoint a, GPoint b, GPoint c) {
  const GPoint u = b - a, v = c - a;
  const double determinant = 2 * (double(u.x) * v.y - double(u.y) * v.x);
  if (determinant == 0) {
    const auto smaller = [](const Circle& one, const Circle& other) { return one.radius < other.radius; };
    return std::max({OnDiameter(a, b), OnDiameter(a, c), OnDiameter(b, c)}, smaller);
  }
  const double uu = double(u.SquaredLength()), vv = double(v.SquaredLength());
  const double x = (v.y * uu - u.y * vv) / determinant, y = (u.x * vv - v.x * uu) / determinant;
  return {a.x + x, a.y + y, std::hypot(x, y)};
}

// A point outside the circle of those before it lies on the rim of the next circle. These know two, one or no point of
// the rim.
Circle Enclose(Points points, GPoint rim, GPoint other_rim) {
  Circle circle = OnDiameter(rim, other_rim);
  for (const GPoint point : points)
    if (!Holds(circle, point)) circle = Through(point, rim, other_rim);
  return circle;
}

Circle Enclose(Points points, GPoint rim) {
  Circle circle = OnDiameter(rim, rim);
  for (size_t i = 0; i < points.size(); ++i)
    if (!Holds(circle, points[i])) circle = Enclose(points.first(i), rim, points[i]);
  return circle;
}

Circle Enclose(Points points) {
  Circle circle;
  for (size_t i = 0; i < points.size(); ++i)
    if (i == 0 || !Holds(circle, points[i])) circle = Enclose(points.first(i), points[i]);
  return circle;
}

}  // namespace

// Along an outline nearly every point would lie outside; in random order few do.
Circle FindEnclosingCircle(std::vector<GPoint> points) {
  constexpr uint32_t kSeed = 1;
  SubtractiveRandom random(kSeed);
  for (size_t left = points.size(); left > 1; --left)
    std::swap(points[left - 1], points[random.NextBelow(uint32_t(left))]);
  return Enclose(points);
}
