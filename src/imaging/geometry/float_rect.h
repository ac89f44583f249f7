// Points and rectangles of doubles, the vertical first, and the ways from them to whole numbers, all of which saturate.
#pragma once

#include <cmath>
#include <cstdint>

#include "foundation/rounding.h"
#include "imaging/geometry/vrect.h"

inline constexpr int kSubpixels = 32;  // to a pixel, in paths and at the edges of distortions

struct FloatPoint {
  double v = 0;
  double h = 0;

  static constexpr FloatPoint From(VPoint point) { return {double(point.v), double(point.h)}; }

  VPoint Round() const;  // halves go up

  friend constexpr FloatPoint operator+(FloatPoint a, FloatPoint b) { return {a.v + b.v, a.h + b.h}; }
  friend constexpr FloatPoint operator-(FloatPoint a, FloatPoint b) { return {a.v - b.v, a.h - b.h}; }
  friend constexpr FloatPoint operator*(FloatPoint a, double factor) { return {a.v * factor, a.h * factor}; }
  friend constexpr bool operator==(const FloatPoint&, const FloatPoint&) = default;
};

// What is no number gives 0. For rounding to nearest there are `RoundToLong` and `RoundTo`.
inline int32_t FloorAndClampToLong(double value) { return RoundToLong(std::floor(value)); }
inline int32_t CeilAndClampToLong(double value) { return RoundToLong(std::ceil(value)); }

inline VPoint ToSubpixel(FloatPoint point) { return (point * kSubpixels).Round(); }

// Rounds a corner's coordinate by those of its two neighbours: down or up where only one of them pulls, else to
// nearest.
int32_t RoundBetween(double previous, double value, double next);
VPoint RoundBetween(FloatPoint previous, FloatPoint point, FloatPoint next);

// Holds its edges: one of no height or width is not empty, only a reversed one.
struct FloatRect {
  double top = 0;
  double left = 0;
  double bottom = 0;
  double right = 0;

  static constexpr FloatRect Absent() { return {0, 0, -1, -1}; }
  static constexpr FloatRect From(const VRect& rect) {
    return {double(rect.top), double(rect.left), double(rect.bottom), double(rect.right)};
  }

  constexpr bool IsEmpty() const { return top > bottom || left > right; }
  constexpr double Height() const { return bottom - top; }
  constexpr double Width() const { return right - left; }
  bool Touches(const FloatRect& other) const;  // a common edge counts
  VRect GetEnclosingVRect() const;

  // These change the rectangle itself.
  void Include(FloatPoint point) { Union({point.v, point.h, point.v, point.h}); }
  void Union(const FloatRect& other);  // an empty one counts for nothing
  void Intersect(const FloatRect& other);
  void Outset(double distance);  // an empty one stays

  friend constexpr bool operator==(const FloatRect&, const FloatRect&) = default;
};
