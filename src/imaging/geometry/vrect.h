#pragma once

#include <algorithm>
#include <cstdint>

#include "foundation/regions/grect.h"
#include "foundation/rounding.h"

// Point of the scaling and path code: the vertical coordinate comes first. As a size, v is the height and h the width.
struct VPoint {
  int32_t v = 0;
  int32_t h = 0;

  friend bool operator==(const VPoint&, const VPoint&) = default;
};

// Rectangle of the scaling and path code, in the order top, left, bottom, right; bottom and right are exclusive.
struct VRect {
  int32_t top = 0;
  int32_t left = 0;
  int32_t bottom = 0;
  int32_t right = 0;

  friend bool operator==(const VRect&, const VRect&) = default;

  bool IsEmpty() const { return bottom <= top || right <= left; }

  // Height and width, each saturated to 32 bits.
  VPoint GetSize() const {
    return {Saturate<int32_t>(int64_t{bottom} - top), Saturate<int32_t>(int64_t{right} - left)};
  }

  // Inclusive on every side: a rectangle of no height or width at the edge counts as inside.
  bool Contains(const VRect& other) const {
    const auto within = [](int32_t low, int32_t value, int32_t high) { return low <= value && value <= high; };
    return within(top, other.top, bottom) && within(top, other.bottom, bottom) && within(left, other.left, right) &&
           within(left, other.right, right);
  }

  VRect Offsetted(VPoint by) const { return {top + by.v, left + by.h, bottom + by.v, right + by.h}; }
};

// The common part. Rectangles that only touch give their common edge, which has no height or width; rectangles apart
// from each other give the zero rectangle.
inline VRect IntersectRect(const VRect& a, const VRect& b) {
  const VRect common{std::max(a.top, b.top), std::max(a.left, b.left), std::min(a.bottom, b.bottom),
                     std::min(a.right, b.right)};
  return common.left > common.right || common.top > common.bottom ? VRect{} : common;
}

// The smallest rectangle around both, empty ones included.
inline VRect UnionRect(const VRect& a, const VRect& b) {
  return {std::min(a.top, b.top), std::min(a.left, b.left), std::max(a.bottom, b.bottom), std::max(a.right, b.right)};
}

inline VRect ToVRect(const GRect& rect) { return {rect.top, rect.left, rect.bottom, rect.right}; }
inline GRect ToGRect(const VRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
