// Points and rectangles that begin with the vertical, over any size of coordinate: `VPoint` and `VRect` have 32 bits,
// `CPoint` and `CRect` 16. Sums wrap round; sizes are limited to what a coordinate can hold.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <utility>

#include "foundation/rounding.h"

template <class T>
struct VerticalRect;

// As a size, v is the height and h the width.
template <class T>
struct VerticalPoint {
  T v = 0;
  T h = 0;

  constexpr T& Coordinate(bool horizontal) { return horizontal ? h : v; }
  constexpr T Coordinate(bool horizontal) const { return horizontal ? h : v; }

  // Moves into the rectangle, its bottom and right included.
  constexpr void Pin(const VerticalRect<T>& rect) {
    v = std::min(std::max(v, rect.top), rect.bottom);
    h = std::min(std::max(h, rect.left), rect.right);
  }

  constexpr VerticalPoint<int16_t> ToShort() const { return {Saturate<int16_t>(v), Saturate<int16_t>(h)}; }
  constexpr uint32_t AsLong() const requires(sizeof(T) == 2) { return uint32_t{uint16_t(h)} << 16 | uint16_t(v); }

  // Writes h first.
  std::string ToString() const {
    return (sizeof(T) == 2 ? "CPoint(" : "VPoint(") + std::to_string(h) + ", " + std::to_string(v) + ")";
  }

  friend constexpr VerticalPoint operator+(VerticalPoint a, VerticalPoint b) {
    return {T(int64_t{a.v} + b.v), T(int64_t{a.h} + b.h)};
  }
  friend constexpr VerticalPoint operator-(VerticalPoint a, VerticalPoint b) {
    return {T(int64_t{a.v} - b.v), T(int64_t{a.h} - b.h)};
  }

  // Both coordinates together: two points may be neither.
  friend constexpr bool operator==(const VerticalPoint&, const VerticalPoint&) = default;
  friend constexpr bool operator<(VerticalPoint a, VerticalPoint b) { return a.v < b.v && a.h < b.h; }
  friend constexpr bool operator<=(VerticalPoint a, VerticalPoint b) { return a.v <= b.v && a.h <= b.h; }
  friend constexpr bool operator>(VerticalPoint a, VerticalPoint b) { return b < a; }
  friend constexpr bool operator>=(VerticalPoint a, VerticalPoint b) { return b <= a; }
};

// Bottom and right are exclusive. `GRect` begins with left: name the fields.
template <class T>
struct VerticalRect {
  using Point = VerticalPoint<T>;

  T top = 0;
  T left = 0;
  T bottom = 0;
  T right = 0;

  static constexpr VerticalRect FromCorners(Point top_left, Point bottom_right) {
    return {top_left.v, top_left.h, bottom_right.v, bottom_right.h};
  }

  constexpr Point TopLeft() const { return {top, left}; }
  constexpr Point BottomRight() const { return {bottom, right}; }
  constexpr bool IsEmpty() const { return bottom <= top || right <= left; }
  constexpr T Height() const { return Saturate<T>(int64_t{bottom} - top); }
  constexpr T Width() const { return Saturate<T>(int64_t{right} - left); }
  constexpr T GetExtent(bool horizontal) const { return horizontal ? Width() : Height(); }
  constexpr Point GetSize() const { return {Height(), Width()}; }
  constexpr int64_t Area() const { return IsEmpty() ? 0 : int64_t{Height()} * Width(); }

  // Inclusive on every side: a rectangle of no height or width at the edge is inside, one elsewhere is not.
  constexpr bool Contains(const VerticalRect& other) const {
    const auto within = [this](Point point) { return TopLeft() <= point && point <= BottomRight(); };
    return within(other.TopLeft()) && within(other.BottomRight());
  }

  // Rectangles that only touch give their common edge; those apart from each other give the zero rectangle.
  constexpr VerticalRect Intersection(const VerticalRect& other) const {
    const VerticalRect common{std::max(top, other.top), std::max(left, other.left), std::min(bottom, other.bottom),
                              std::min(right, other.right)};
    return common.TopLeft() <= common.BottomRight() ? common : VerticalRect{};
  }

  // The smallest rectangle around both, even if one is empty.
  constexpr VerticalRect Union(const VerticalRect& other) const {
    return {std::min(top, other.top), std::min(left, other.left), std::max(bottom, other.bottom),
            std::max(right, other.right)};
  }

  constexpr void Normalize() {
    if (top > bottom) std::swap(top, bottom);
    if (left > right) std::swap(left, right);
  }

  constexpr VerticalRect Offsetted(Point by) const { return *this + FromCorners(by, by); }
  constexpr VerticalRect Unoffsetted(Point by) const { return *this - FromCorners(by, by); }
  constexpr void Offset(Point by) { *this = Offsetted(by); }
  constexpr void Unoffset(Point by) { *this = Unoffsetted(by); }

  constexpr VerticalRect<int16_t> ToShort() const {
    return VerticalRect<int16_t>::FromCorners(TopLeft().ToShort(), BottomRight().ToShort());
  }

  // Writes left first.
  std::string ToString() const {
    return (sizeof(T) == 2 ? "CRect(" : "VRect(") + std::to_string(left) + ", " + std::to_string(top) + ", " +
           std::to_string(right) + ", " + std::to_string(bottom) + ")";
  }

  // Field by field.
  friend constexpr VerticalRect operator+(const VerticalRect& a, const VerticalRect& b) {
    return FromCorners(a.TopLeft() + b.TopLeft(), a.BottomRight() + b.BottomRight());
  }
  friend constexpr VerticalRect operator-(const VerticalRect& a, const VerticalRect& b) {
    return FromCorners(a.TopLeft() - b.TopLeft(), a.BottomRight() - b.BottomRight());
  }
  constexpr VerticalRect operator-() const { return VerticalRect{} - *this; }
  constexpr VerticalRect& operator+=(const VerticalRect& other) { return *this = *this + other; }
  constexpr VerticalRect& operator-=(const VerticalRect& other) { return *this = *this - other; }
  friend constexpr bool operator==(const VerticalRect&, const VerticalRect&) = default;
};
