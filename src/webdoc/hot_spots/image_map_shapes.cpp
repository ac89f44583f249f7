#include "webdoc/hot_spots/image_map_shapes.h"

#include <algorithm>
#include <cstdint>

#include "foundation/exceptions.h"

namespace {

bool Hits(const GRect& rect, GPoint point) {
  return rect.left <= point.x && point.x <= rect.right && rect.top <= point.y && point.y <= rect.bottom;
}

const GRect& BoundsOf(const GRect& rect) { return rect; }
const GRect& BoundsOf(const GEllipse& ellipse) { return ellipse.GetBox(); }
const GRect& BoundsOf(const GPolygon& polygon) { return polygon.GetBounds(); }

bool HitsShape(const GRect& rect, GPoint point) { return Hits(rect, point); }
bool HitsShape(const GEllipse& ellipse, GPoint point) { return ellipse.Contains(point); }
bool HitsShape(const GPolygon& polygon, GPoint point) { return polygon.Contains(point); }

// How far the stretch from `low` to `high` lies from `middle`.
int64_t DistanceTo(int64_t middle, int64_t low, int64_t high) {
  return std::max({low - middle, middle - high, int64_t(0)});
}

}  // namespace

bool GEllipse::Contains(GPoint point) const {
  double a = (double(box_.right) - box_.left) / 2, b = (double(box_.bottom) - box_.top) / 2;
  double x = point.x - (double(box_.left) + box_.right) / 2, y = point.y - (double(box_.top) + box_.bottom) / 2;
  return y * y * a * a + x * x * b * b <= a * a * b * b;
}

bool GEllipse::IntersectsRect(const GRect& rect) const {
  int64_t center_x = (int64_t(box_.left) + box_.right) >> 1, center_y = (int64_t(box_.top) + box_.bottom) >> 1;
  int64_t radius = std::max(int64_t(box_.right) - box_.left, int64_t(box_.bottom) - box_.top) / 2;
  int64_t dx = DistanceTo(center_x, rect.left, rect.right), dy = DistanceTo(center_y, rect.top, rect.bottom);
  if (dx == 0 && dy == 0) return true;
  return double(dx) * double(dx) + double(dy) * double(dy) < double(radius) * double(radius);
}

GPolygon::GPolygon(std::vector<GPoint> points) : points_(std::move(points)) {
  if (points_.empty()) return;
  GPoint low = points_[0], high = points_[0];
  for (GPoint point : points_) low = low.Min(point), high = high.Max(point);
  bounds_ = {low.x, low.y, high.x, high.y};
}

bool GPolygon::Contains(GPoint point) const {
  if (points_.empty() || !Hits(bounds_, point)) return false;
  bool inside = false;
  GPoint from = points_.back();
  for (GPoint to : points_) {
    // An edge owns its upper end only, so that a corner counts once.
    if ((from.y <= point.y) != (to.y <= point.y)) {
      int64_t rise = int64_t(from.y) - to.y;
      int64_t crossing = to.x + (int64_t(point.y) - to.y) * (int64_t(from.x) - to.x) / rise;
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
