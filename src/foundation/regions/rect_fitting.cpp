/*
 * Places, shrinks and maps rectangles relative to a frame. Moves are worked out per axis as
 * offsets by the helpers and then applied to the whole rectangle, so its size stays. Scaling and
 * mapping share one ratio function, which gives 0 for an empty source extent instead of dividing
 * by it.
 */
#include "foundation/regions/rect_fitting.h"

#include <algorithm>
#include <cmath>

#include "foundation/rounding.h"

namespace {

// An extent of 3 in bounds of 10 spares 7 and starts 3 behind the first edge.
int32_t CenterOffset(int32_t first, int32_t extent, int32_t bounds_first, int32_t bounds_extent) {
  int32_t spare = bounds_extent - extent;
  return bounds_first - first + (spare >= 2 ? spare / 2 : 0);
}

// A smaller rectangle is moved to the edge it crosses, a larger one to the opposite edge so that
// it covers the bounds: -10..20 over 0..25 moves by 5 to -5..25. One that lies inside or already
// covers them stays.
int32_t PinOffset(int32_t first, int32_t second, int32_t bounds_first, int32_t bounds_second) {
  bool is_larger = second - first > bounds_second - bounds_first;
  int32_t to_first = bounds_first - first, to_second = bounds_second - second;
  if (first < bounds_first && second < bounds_second) return is_larger ? to_second : to_first;
  if (first >= bounds_first && second > bounds_second) return is_larger ? to_first : to_second;
  return 0;
}

// Single precision, which all sizes made from it rely on.
float Scale(int32_t from_extent, int32_t to_extent) {
  return from_extent == 0 ? 0 : float(to_extent) / float(from_extent);
}

}  // namespace

GRect CenterOnPoint(const GRect& rect, GPoint point) { return rect.MovedBy(point - CenterOf(rect)); }

GRect CenterIn(const GRect& rect, const GRect& bounds) {
  return rect.MovedBy({CenterOffset(rect.left, rect.Width(), bounds.left, bounds.Width()),
                       CenterOffset(rect.top, rect.Height(), bounds.top, bounds.Height())});
}

GRect PinInside(const GRect& rect, const GRect& bounds) {
  return rect.MovedBy({PinOffset(rect.left, rect.right, bounds.left, bounds.right),
                       PinOffset(rect.top, rect.bottom, bounds.top, bounds.bottom)});
}

GRect ScaleToFit(const GRect& rect, const GRect& bounds, bool center) {
  float scale = 1;
  if (rect.Height() > bounds.Height()) scale = Scale(rect.Height(), bounds.Height());
  // The smaller ratio wins: 200 x 100 in 50 x 50 gets 0.25, not 0.5, and becomes 50 x 25.
  if (rect.Width() > bounds.Width()) scale = std::min(scale, Scale(rect.Width(), bounds.Width()));
  int32_t width = std::max(1, int32_t(double(rect.Width()) * scale + 0.5));
  int32_t height = std::max(1, int32_t(double(rect.Height()) * scale + 0.5));
  GPoint origin = center ? CenterOf(bounds) - GPoint{width / 2, height / 2} : bounds.Origin();
  return GRect::FromSize(width, height).MovedBy(origin);
}

GPoint MapPoint(GPoint point, const GRect& from, const GRect& to) {
  // Floor keeps points before the frame apart from its first pixel: at scale 0.5, distance -1
  // gives -1, where truncation would give 0.
  auto map = [](float scale, int32_t distance) { return int32_t(std::floor(double(scale) * distance)); };
  return {to.left + map(Scale(from.Width(), to.Width()), point.x - from.left),
          to.top + map(Scale(from.Height(), to.Height()), point.y - from.top)};
}

// Edges are rounded, not sizes, so rectangles that share an edge still share it afterwards.
GRect MapRect(const GRect& rect, const GRect& from, const GRect& to) {
  float x_scale = Scale(from.Width(), to.Width()), y_scale = Scale(from.Height(), to.Height());
  auto map = [](float scale, int32_t distance) { return RoundToLong(double(scale) * distance); };
  return {to.left + map(x_scale, rect.left - from.left), to.top + map(y_scale, rect.top - from.top),
          to.left + map(x_scale, rect.right - from.left), to.top + map(y_scale, rect.bottom - from.top)};
}
