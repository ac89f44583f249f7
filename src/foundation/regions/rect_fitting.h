#pragma once

#include "foundation/regions/grect.h"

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

// `rect` without so many pixels on every side; a negative number adds them.
constexpr GRect InsetRect(const GRect& rect, int32_t pixels) {
  return {rect.left + pixels, rect.top + pixels, rect.right - pixels, rect.bottom - pixels};
}

// The rectangle between two opposite corners, whichever they are.
constexpr GRect SpanRect(GPoint a, GPoint b) { return {a.Min(b).x, a.Min(b).y, a.Max(b).x, a.Max(b).y}; }

constexpr GPoint CenterOf(const GRect& rect) { return {(rect.left + rect.right) >> 1, (rect.top + rect.bottom) >> 1}; }
