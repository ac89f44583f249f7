/*
 * Does the geometry of clickable areas: bounds, hit tests, overlap, moving and mapping through a
 * matrix. A CImageMapShapes holds a list of one kind of shape, and std::visit leads each of its
 * calls to the overloads of BoundsOf, HitsShape, MoveShape or Map for that kind, so a further kind
 * needs all four. Differences of coordinates are widened before they are multiplied, because they
 * can exceed 32 bits and their products 64.
 */
#include "webdoc/hot_spots/image_map_shapes.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <span>

#include "foundation/exceptions.h"
#include "foundation/regions/rect_fitting.h"
#include "foundation/rounding.h"
#include "imaging/geometry/float_matrix.h"

namespace {

const GRect& BoundsOf(const GRect& rect) { return rect; }
const GRect& BoundsOf(const GEllipse& ellipse) { return ellipse.GetBox(); }
const GRect& BoundsOf(const GPolygon& polygon) { return polygon.GetBounds(); }

bool HitsShape(const GRect& rect, GPoint point) { return ContainsWithEdges(rect, point); }
bool HitsShape(const GEllipse& ellipse, GPoint point) { return ellipse.Contains(point); }
bool HitsShape(const GPolygon& polygon, GPoint point) { return polygon.Contains(point); }

// How far the stretch from `low` to `high` lies from `middle`.
int64_t DistanceTo(int64_t middle, int64_t low, int64_t high) {
  return std::max({low - middle, middle - high, int64_t(0)});
}

// Holds products of two differences of coordinates.
__extension__ typedef __int128 Wide;

// Twice the area between the three points; its sign tells on which side of `from`-`to` the third one lies.
Wide Turn(GPoint from, GPoint to, GPoint point) {
  // From 0, 0 to 10, 0 the point 0, 5 gives 10 * 5 - 0 = 50, and 0, -5 gives -50. A point on the
  // line gives 0.
  return (Wide(to.x) - from.x) * (Wide(point.y) - from.y) - (Wide(to.y) - from.y) * (Wide(point.x) - from.x);
}

// Touching is enough. Segments on one line count as well, even apart: an area too many does a page no harm.
bool SegmentsIntersect(GPoint a, GPoint b, GPoint c, GPoint d) {
  // Signs are compared instead of multiplying the two values, whose product could overflow even
  // 128 bits. A zero is on neither side, which is what makes touching count.
  const auto on_one_side = [](Wide first, Wide second) {
    return (first > 0 && second > 0) || (first < 0 && second < 0);
  };
  return !on_one_side(Turn(a, b, c), Turn(a, b, d)) && !on_one_side(Turn(c, d, a), Turn(c, d, b));
}

// The corners run around the rectangle, so that each one and the next form a side; MeetsRect
// relies on this.
std::array<GPoint, 4> GetCorners(const GRect& rect) {
  return {{{rect.left, rect.top}, {rect.right, rect.top}, {rect.right, rect.bottom}, {rect.left, rect.bottom}}};
}

GPoint Map(GPoint point, const FloatMatrix& matrix) {
  return {RoundToLong(matrix.MapX(point.x, point.y)), RoundToLong(matrix.MapY(point.x, point.y))};
}

GPolygon MapPoints(std::span<const GPoint> points, const FloatMatrix& matrix) {
  GPolygon mapped;
  for (GPoint point : points) mapped.AddPoint(Map(point, matrix));
  return mapped;
}

// A rectangle stays upright: it becomes the box around its mapped corners. A square of side 10
// turned by 45 degrees thus grows to a side of 14.
GRect Map(const GRect& rect, const FloatMatrix& matrix) { return MapPoints(GetCorners(rect), matrix).GetBounds(); }
GPolygon Map(const GPolygon& polygon, const FloatMatrix& matrix) { return MapPoints(polygon.GetPoints(), matrix); }

// The result is always a circle, with the old width times the stronger of the matrix's two scales.
// The box 0, 0 to 10, 10 scaled by 2 across and 3 down has its center at 10, 15 and a diameter of
// 30, so it becomes -5, 0 to 25, 30.
GEllipse Map(const GEllipse& ellipse, const FloatMatrix& matrix) {
  const double scale = std::max(std::hypot(matrix.a, matrix.b), std::hypot(matrix.c, matrix.d));
  const int64_t diameter = RoundToLong(scale * (double(ellipse.GetBox().right) - ellipse.GetBox().left));
  const GPoint center = Map(ellipse.GetCenter(), matrix);
  const int64_t left = center.x - diameter / 2, top = center.y - diameter / 2;
  return GEllipse({Saturate<int32_t>(left), Saturate<int32_t>(top), Saturate<int32_t>(left + diameter),
                   Saturate<int32_t>(top + diameter)});
}

void MoveShape(GRect& rect, GPoint offset) { rect = MovedWithinRange(rect, offset); }

void MoveShape(GEllipse& ellipse, GPoint offset) {
  GRect box = ellipse.GetBox();
  MoveShape(box, offset);
  ellipse = GEllipse(box);
}

void MoveShape(GPolygon& polygon, GPoint offset) { polygon.Offset(offset); }

}  // namespace

GPoint GEllipse::GetCenter() const {
  // The sum is taken in 64 bits, as two large coordinates would overflow. The shift rounds down
  // below zero as well, so the center moves evenly with the box: -3 to 0 gives -2, and 4 further
  // right, 1 to 4 gives 2.
  return {int32_t((int64_t(box_.left) + box_.right) >> 1), int32_t((int64_t(box_.top) + box_.bottom) >> 1)};
}

bool GEllipse::Contains(const GEllipse& other) const {
  const double a = (double(box_.right) - box_.left) / 2, b = (double(box_.bottom) - box_.top) / 2;
  const auto is_inside = [&](double x, double y) {
    x -= box_.left + a;
    y -= box_.top + b;
    // The ellipse equation is multiplied out, so a flat ellipse causes no division by zero. Points
    // on the edge count as inside.
    return y * y * a * a + x * x * b * b <= a * a * b * b;
  };
  const GRect& box = other.box_;
  const double x = (double(box.left) + box.right) / 2, y = (double(box.top) + box.bottom) / 2;
  return is_inside(x, box.bottom) && is_inside(box.right, y) && is_inside(x, box.top) && is_inside(box.left, y);
}

// Treats the ellipse as a circle with its longer half axis as radius, and measures from the center
// to the nearest point of the rectangle. Touching from outside doesn't count, but a center inside
// the rectangle does, whatever the radius.
bool GEllipse::IntersectsRect(const GRect& rect) const {
  const auto [center_x, center_y] = GetCenter();
  int64_t radius = std::max(int64_t(box_.right) - box_.left, int64_t(box_.bottom) - box_.top) / 2;
  int64_t dx = DistanceTo(center_x, rect.left, rect.right), dy = DistanceTo(center_y, rect.top, rect.bottom);
  if (dx == 0 && dy == 0) return true;
  return double(dx) * double(dx) + double(dy) * double(dy) < double(radius) * double(radius);
}

GPolygon::GPolygon(std::vector<GPoint> points) {
  points_.reserve(points.size());
  for (GPoint point : points) AddPoint(point);
}

void GPolygon::AddPoint(GPoint point) {
  // The first point alone makes the box, since the bounds of an empty polygon hold no point to
  // extend. After 5, 5 the point 8, 3 gives 5, 3 to 8, 5.
  const GPoint low = points_.empty() ? point : point.Min(bounds_.Origin());
  const GPoint high = points_.empty() ? point : point.Max({bounds_.right, bounds_.bottom});
  bounds_ = RectFromPoints(low, high);
  points_.push_back(point);
}

void GPolygon::Offset(GPoint offset) {
  for (GPoint& point : points_) point = MovedWithinRange(point, offset);
  if (!points_.empty()) MoveShape(bounds_, offset);
}

bool GPolygon::MeetsRect(const GRect& rect) const {
  if (!bounds_.Overlaps(rect)) return false;
  if (rect.Contains(bounds_)) return true;
  const std::array<GPoint, 4> corners = GetCorners(rect);
  for (size_t i = 0; i < points_.size(); ++i)
    for (size_t side = 0; side < corners.size(); ++side)
      if (SegmentsIntersect(points_[i], points_[(i + 1) % points_.size()], corners[side], corners[(side + 1) % 4]))
        return true;
  // No edge meets a side here, so what is left is a rectangle that lies wholly inside the polygon
  // or wholly outside it.
  return std::ranges::all_of(corners, [this](GPoint corner) { return Contains(corner); });
}

// Counts the edges that a line from the point to the right crosses: an odd number means inside.
// Starting from the last point includes the closing edge.
bool GPolygon::Contains(GPoint point) const {
  if (points_.empty() || !ContainsWithEdges(bounds_, point)) return false;
  bool inside = false;
  GPoint from = points_.back();
  for (GPoint to : points_) {
    // An edge owns its upper end only, so that a corner counts once.
    if ((from.y <= point.y) != (to.y <= point.y)) {
      // `rise` can't be zero, because the test above passes only edges whose ends differ in
      // height.
      int64_t rise = int64_t(from.y) - to.y;
      // For the edge from 0, 0 to 10, 20 and a point at height 5 this is 10 + 150 / -20 = 3, the
      // quotient being cut to -7.
      Wide crossing = to.x + (Wide(point.y) - to.y) * (int64_t(from.x) - to.x) / rise;
      if (point.x < crossing) inside = !inside;
    }
    from = to;
  }
  return inside;
}

size_t CImageMapShapes::GetCount() const {
  return std::visit([](const auto& shapes) { return shapes.size(); }, shapes_);
}

GRect CImageMapShapes::GetBounds(size_t index) const {
  // An empty list answers empty bounds for any index, so this has to come before the check.
  if (GetCount() == 0) return {};
  NanoTrellis::Require(index < GetCount());
  return std::visit([=](const auto& shapes) { return BoundsOf(shapes[index]); }, shapes_);
}

bool CImageMapShapes::HitTest(GPoint point) const {
  return std::visit(
      [=](const auto& shapes) {
        return std::ranges::any_of(shapes, [=](const auto& shape) { return HitsShape(shape, point); });
      },
      shapes_);
}

void CImageMapShapes::Offset(GPoint offset) {
  std::visit(
      [=](auto& shapes) {
        for (auto& shape : shapes) MoveShape(shape, offset);
      },
      shapes_);
}

void CImageMapShapes::Transform(const FloatMatrix& matrix) {
  std::visit(
      [&](auto& shapes) {
        // Each result goes back into the same list, so the kind of shape never changes, whatever
        // the matrix does.
        for (auto& shape : shapes) shape = Map(shape, matrix);
      },
      shapes_);
}
