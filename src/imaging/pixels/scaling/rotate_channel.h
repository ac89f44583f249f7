#pragma once

#include <cstdint>

#include "imaging/pixels/tiles/image_tile_array.h"

// Turns a channel clockwise about a point, by an angle in degrees. Pixels that come from outside get the value `fill`.
// Quarter turns are exact; for other angles the pixels are moved along rows, columns and rows again, between their
// neighbours with `interpolate`, else by whole pixels.
Tamarind::Channel RotateChannel(const Tamarind::Channel& channel, GPoint center, double angle, bool interpolate,
                                uint8_t fill, LProgressScope* progress = nullptr);

// The same for all channels of a picture. Colours count as much as they are seen.
void RotatePixels(Tamarind::ImageTileArray& image, GPoint center, double angle, bool interpolate,
                  LProgressScope* progress = nullptr);
