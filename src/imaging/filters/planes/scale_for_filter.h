#pragma once

#include "imaging/pixels/planes/pixel_plane.h"
#include "imaging/pixels/scaling/plane_scaler.h"

// Scales a filter's result. With `sharpens`, a plane that shrinks by more than a third is sharpened afterwards. A
// source rectangle that leaves the plane cancels.
void ScalePlaneForFilter(const PixelPlane& source, const CountedBlockRef& destination, const ScaleRects& rects,
                         Interpolation interpolation, bool sharpens, Background background);
