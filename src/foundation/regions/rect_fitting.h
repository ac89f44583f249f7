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

// With `margin` more pixels on every side, as far as coordinates go. A negative margin shrinks it, perhaps to nothing.
constexpr GRect GrownBy(const GRect& rect, int64_t margin) {
  return {Saturate<int32_t>(rect.left - margin), Saturate<int32_t>(rect.top - margin),
          Saturate<int32_t>(rect.right + margin), Saturate<int32_t>(rect.bottom + margin)};
}

constexpr GRect InsetRect(const GRect& rect, int32_t pixels) { return GrownBy(rect, -int64_t{pixels}); }

// The rectangle between two opposite corners, whichever they are.
constexpr GRect SpanRect(GPoint a, GPoint b) { return {a.Min(b).x, a.Min(b).y, a.Max(b).x, a.Max(b).y}; }

constexpr GPoint CenterOf(const GRect& rect) { return {(rect.left + rect.right) >> 1, (rect.top + rect.bottom) >> 1}; }
