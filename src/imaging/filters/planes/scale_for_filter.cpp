/*
 * Resamples a rectangle of one plane into a plane of its own, then sharpens that into the
 * destination or copies it there. The check of the source rectangle comes first, so a cancel
 * leaves the destination as it was.
 */
#include "imaging/filters/planes/scale_for_filter.h"

#include "foundation/exceptions.h"
#include "imaging/filters/planes/blur_filters.h"

void ScalePlaneForFilter(const PixelPlane& source, const CountedBlockRef& destination, const ScaleRects& rects,
                         Interpolation interpolation, bool sharpens, Background background) {
  if (!GetPlaneBounds(source).Contains(rects.source)) throw CancelException();
  sharpens = sharpens && interpolation != Interpolation::kNearest &&
             IsReductionBelowTwoThirds(rects.target.GetSize(), rects.source.GetSize());
  const CountedBlockRef scaled =
      MakePlaneSharingChannel(ScalePlaneRect({PlaneToChannel(source)}, rects, interpolation, background).front());
  sharpens ? SharpenBufferArea(scaled, destination, rects.target) : CopyPlane(*destination, *scaled);
}
