#pragma once

#include "foundation/regions/grect.h"
#include "imaging/pixels/tiles/image_tile_array.h"

class LProgressScope;

// A copy of the picture with the colours inside `rect` blurred; `sigma` is the standard deviation in pixels. Opacity
// stays as it is.
Tamarind::ImageTileArray BlurImageTileArray(const Tamarind::ImageTileArray& source, float sigma, const GRect& rect,
                                            LProgressScope* progress = nullptr);

// Blurs a mask in place, inside `rect` and as far around it as the blur reaches. The channel keeps its bounds.
void BlurChannel(Tamarind::Channel& channel, const GRect& rect, double sigma, LProgressScope* progress = nullptr);
