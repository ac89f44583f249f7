#pragma once

#include "imaging/geometry/resample_kernel.h"
#include "imaging/pixels/planes/pixel_plane.h"

// Each pixel becomes the mean of a line through it, one pixel longer than the longer part of the vector. A slanted line
// is made straight by shearing the plane there and back. The mask may be null.
void RunMotionBlurPass(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                       VPoint vector, const CountedBlockRef& mask, Interpolation interpolation);
