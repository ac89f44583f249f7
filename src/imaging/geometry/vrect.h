// The points and rectangles of transforms, paths and filters. They begin with the vertical; their operations are in
// `vertical_rect.h`.
#pragma once

#include <cstdint>

#include "foundation/modulo.h"
#include "foundation/regions/grect.h"
#include "imaging/suites/vertical_rect.h"

using VPoint = VerticalPoint<int32_t>;
using VRect = VerticalRect<int32_t>;

constexpr VPoint ToVPoint(GPoint point) { return {.v = point.y, .h = point.x}; }
constexpr GPoint ToGPoint(VPoint point) { return {.x = point.h, .y = point.v}; }
constexpr VRect ToVRect(const GRect& rect) { return {rect.top, rect.left, rect.bottom, rect.right}; }
constexpr GRect ToGRect(const VRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
constexpr VRect ToVRect(const VerticalRect<int16_t>& rect) { return {rect.top, rect.left, rect.bottom, rect.right}; }
constexpr VPoint SwapPoint(VPoint point) { return {point.h, point.v}; }

constexpr int32_t SaturatedDifference(int32_t a, int32_t b) { return Saturate<int32_t>(int64_t{a} - b); }

constexpr VRect IntersectRect(const VRect& a, const VRect& b) { return a.Intersection(b); }
constexpr VRect UnionRect(const VRect& a, const VRect& b) { return a.Union(b); }
constexpr bool IntersectRectNonEmpty(const VRect& a, const VRect& b, VRect& common) {
  common = a.Intersection(b);
  return !common.IsEmpty();
}

enum class Corner { kTopLeft, kTopRight, kBottomLeft, kBottomRight };

// `inclusive` asks for the corner's pixel.
constexpr VPoint CornerPoint(const VRect& rect, Corner corner, bool inclusive) {
  const VPoint last = rect.BottomRight() - VPoint{inclusive, inclusive};
  return {corner == Corner::kTopLeft || corner == Corner::kTopRight ? rect.top : last.v,
          corner == Corner::kTopLeft || corner == Corner::kBottomLeft ? rect.left : last.h};
}

// Level k is reduced k times by half. Towards a coarser level the rectangle grows to whole pixels.
constexpr VRect ScaleRectByLevel(int target_level, const VRect& rect, int source_level) {
  const bool is_coarser = target_level > source_level;
  const int shift = (is_coarser ? target_level - source_level : source_level - target_level) & 31;
  const auto down = [=](int64_t x) { return Saturate<int32_t>(is_coarser ? x >> shift : x << shift); };
  const auto up = [=](int64_t x) { return down(is_coarser ? x + (int64_t{1} << shift) - 1 : x); };
  return {down(rect.top), down(rect.left), up(rect.bottom), up(rect.right)};
}

// The line of a grid at or before `x`, and at or behind it.
constexpr int32_t GridFloor(int64_t x, int32_t origin, int32_t step) {
  return Saturate<int32_t>(x - Modulo(x - origin, step));
}
constexpr int32_t GridCeil(int64_t x, int32_t origin, int32_t step) { return GridFloor(x + step - 1, origin, step); }

constexpr VRect OutsetRect(const VRect& rect, int64_t by) {
  return {Saturate<int32_t>(rect.top - by), Saturate<int32_t>(rect.left - by), Saturate<int32_t>(rect.bottom + by),
          Saturate<int32_t>(rect.right + by)};
}

template <class Rect>
constexpr Rect TransposeRect(const Rect& rect) {
  return {rect.left, rect.top, rect.right, rect.bottom};
}

// Lets one piece of code serve rows and columns: in the result the lines are rows. Done twice, it changes nothing.
template <class Rect>
constexpr Rect AsRows(const Rect& rect, bool lines_are_rows) {
  return lines_are_rows ? rect : TransposeRect(rect);
}
