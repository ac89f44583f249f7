#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

struct GPoint {
  int32_t x = 0;
  int32_t y = 0;

  constexpr int64_t SquaredDistanceTo(GPoint other) const {
    int64_t dx = int64_t(x) - other.x, dy = int64_t(y) - other.y;
    return dx * dx + dy * dy;
  }
  double DistanceTo(GPoint other) const { return std::hypot(double(x) - other.x, double(y) - other.y); }
  constexpr int64_t ManhattanDistanceTo(GPoint other) const {
    return (int64_t(std::max(x, other.x)) - std::min(x, other.x)) +
           (int64_t(std::max(y, other.y)) - std::min(y, other.y));
  }
  constexpr int64_t SquaredLength() const { return SquaredDistanceTo({}); }
  double Length() const { return DistanceTo({}); }
  constexpr GPoint Min(GPoint other) const { return {std::min(x, other.x), std::min(y, other.y)}; }
  constexpr GPoint Max(GPoint other) const { return {std::max(x, other.x), std::max(y, other.y)}; }

  friend constexpr GPoint operator+(GPoint a, GPoint b) { return {a.x + b.x, a.y + b.y}; }
  friend constexpr GPoint operator-(GPoint a, GPoint b) { return {a.x - b.x, a.y - b.y}; }
  friend constexpr GPoint operator*(GPoint a, int32_t factor) { return {a.x * factor, a.y * factor}; }
  friend constexpr GPoint operator*(GPoint a, double factor) {  // cut toward zero
    return {int32_t(a.x * factor), int32_t(a.y * factor)};
  }
  friend constexpr bool operator==(const GPoint&, const GPoint&) = default;
};

// The pixels left <= x < right, top <= y < bottom; empty when there are none. Beware of the order when you meet the
// editor's VDRect, which begins with top: name the fields.
struct GRect {
  int32_t left = 0;
  int32_t top = 0;
  int32_t right = 0;
  int32_t bottom = 0;

  static constexpr GRect FromSize(int32_t width, int32_t height) { return {0, 0, width, height}; }

  constexpr int32_t Width() const { return right - left; }
  constexpr int32_t Height() const { return bottom - top; }
  constexpr GPoint Origin() const { return {left, top}; }
  constexpr bool IsEmpty() const { return left >= right || top >= bottom; }
  // Pixels inside; 0 when empty.
  constexpr int64_t Area() const { return IsEmpty() ? 0 : (int64_t(right) - left) * (int64_t(bottom) - top); }

  constexpr bool Contains(GPoint point) const {
    return left <= point.x && point.x < right && top <= point.y && point.y < bottom;
  }
  constexpr bool Contains(const GRect& other) const {
    return other.IsEmpty() ||
           (left <= other.left && other.right <= right && top <= other.top && other.bottom <= bottom);
  }
  constexpr bool Overlaps(const GRect& other) const { return !Intersection(other).IsEmpty(); }

  // The nearest point between the two corners, both included.
  constexpr GPoint Clamp(GPoint point) const { return point.Min({right, bottom}).Max({left, top}); }

  // May be empty, also with right < left.
  constexpr GRect Intersection(const GRect& other) const {
    return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
            std::min(bottom, other.bottom)};
  }
  constexpr void IntersectWith(const GRect& other) { *this = Intersection(other); }

  // The smallest rectangle around both; an empty one counts for nothing.
  constexpr GRect Union(const GRect& other) const {
    if (other.IsEmpty()) return *this;
    if (IsEmpty()) return other;
    return {std::min(left, other.left), std::min(top, other.top), std::max(right, other.right),
            std::max(bottom, other.bottom)};
  }
  constexpr void UnionWith(const GRect& other) { *this = Union(other); }

  constexpr GRect MovedBy(GPoint offset) const {
    return {left + offset.x, top + offset.y, right + offset.x, bottom + offset.y};
  }
  constexpr void Offset(GPoint offset) { *this = MovedBy(offset); }
  constexpr void MoveTo(GPoint origin) { Offset(origin - Origin()); }

  friend constexpr bool operator==(const GRect&, const GRect&) = default;
};

// The rectangle between two opposite corners.
constexpr GRect RectFromPoints(GPoint a, GPoint b) {
  const GPoint first = a.Min(b), last = a.Max(b);
  return {first.x, first.y, last.x, last.y};
}
