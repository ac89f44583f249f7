#pragma once

#include "foundation/regions/grect.h"
#include "imaging/core/pixels/image_tile_array.h"

class LProgressScope;

// A copy of the picture with the colours inside `rect` blurred; `sigma` is the standard deviation in pixels. Opacity
// stays as it is.
Tamarind::ImageTileArray BlurImageTileArray(const Tamarind::ImageTileArray& source, float sigma, const GRect& rect,
                                            LProgressScope* progress = nullptr);
