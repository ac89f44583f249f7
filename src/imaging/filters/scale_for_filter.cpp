/*
 * Scales a rectangle of a plane straight into the destination, or by way of a temporary plane when
 * the result is to be sharpened.
 */
#include "imaging/filters/scale_for_filter.h"

#include "foundation/exceptions.h"
#include "imaging/filters/blur_filters.h"

void ScalePlaneForFilter(const PixelPlane& source, const CountedBlockRef& destination, const ScaleRects& rects,
                         Interpolation interpolation, bool sharpens, Background background) {
  if (!GetPlaneBounds(source).Contains(rects.source)) throw CancelException();
  // Either direction is enough. From 90 pixels, 59 counts (177 < 180) but 60 doesn't (180 < 180).
  const auto shrinks = [&](bool horizontal) {
    return 3 * int64_t{rects.target.GetExtent(horizontal)} < 2 * int64_t{rects.source.GetExtent(horizontal)};
  };
  sharpens = sharpens && interpolation != Interpolation::kNearest && (shrinks(true) || shrinks(false));
  const CountedBlockRef scaled = sharpens ? MakeZeroPlane(rects.target) : destination;
  ScalePlaneRect(source, *scaled, rects, interpolation, background);
  if (sharpens) SharpenBufferArea(scaled, destination, rects.target);
}
