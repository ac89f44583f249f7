#pragma once

#include "foundation/regions/grect.h"
#include "foundation/rounding.h"

// `rect` moved so that its middle is at `point`.
GRect CenterOnPoint(const GRect& rect, GPoint point);

// `rect` moved to the middle of `bounds`; along an axis with less than two pixels to spare the first edges meet.
GRect CenterIn(const GRect& rect, const GRect& bounds);

// `rect` moved inside `bounds`, or as far over them as it goes when it is larger.
GRect PinInside(const GRect& rect, const GRect& bounds);

// The size of `rect`, scaled down in proportion until it fits, in the middle or at the top left of `bounds`. It is
// never scaled up, and keeps at least one pixel a side.
GRect ScaleToFit(const GRect& rect, const GRect& bounds, bool center);

// What stands for a point or rectangle of the frame `from` in the frame `to`. Without an extent in `from` everything
// falls on the first edge of `to`.
GPoint MapPoint(GPoint point, const GRect& from, const GRect& to);
GRect MapRect(const GRect& rect, const GRect& from, const GRect& to);

// With `before` more pixels at the left and the top, and `after` at the right and the bottom, as far as coordinates go.
constexpr GRect GrownBy(const GRect& rect, GPoint before, GPoint after) {
  return {Saturate<int32_t>(int64_t{rect.left} - before.x), Saturate<int32_t>(int64_t{rect.top} - before.y),
          Saturate<int32_t>(int64_t{rect.right} + after.x), Saturate<int32_t>(int64_t{rect.bottom} + after.y)};
}

// With `margin` more pixels on every side, as far as coordinates go. A negative margin shrinks it, perhaps to nothing.
constexpr GRect GrownBy(const GRect& rect, int64_t margin) {
  return {Saturate<int32_t>(rect.left - margin), Saturate<int32_t>(rect.top - margin),
          Saturate<int32_t>(rect.right + margin), Saturate<int32_t>(rect.bottom + margin)};
}

constexpr GRect InsetRect(const GRect& rect, int32_t pixels) { return GrownBy(rect, -int64_t{pixels}); }

// For offsets that come from outside: coordinates stop at the ends of their range.
constexpr GPoint MovedWithinRange(GPoint point, GPoint offset) {
  return {Saturate<int32_t>(int64_t{point.x} + offset.x), Saturate<int32_t>(int64_t{point.y} + offset.y)};
}
constexpr GRect MovedWithinRange(const GRect& rect, GPoint offset) {
  const GPoint first = MovedWithinRange(rect.Origin(), offset);
  const GPoint last = MovedWithinRange(GPoint{rect.right, rect.bottom}, offset);
  return {first.x, first.y, last.x, last.y};
}

constexpr GPoint CenterOf(const GRect& rect) {
  return {int32_t((int64_t{rect.left} + rect.right) >> 1), int32_t((int64_t{rect.top} + rect.bottom) >> 1)};
}

// Whether a rectangle holds the point when its right and bottom edges count as inside.
constexpr bool ContainsWithEdges(const GRect& rect, GPoint point) {
  return rect.left <= point.x && point.x <= rect.right && rect.top <= point.y && point.y <= rect.bottom;
}
