#pragma once

#include "imaging/pixels/tiles/image_tile_array.h"
#include "platform/colors/color_engine.h"

class LProgressScope;

// The same picture in RGB, with the colours of sRGB; one that is RGB stays as it is.
Tamarind::ImageTileArray ConvertToRGB(const Tamarind::ImageTileArray& pixels);

// Converts the colours of an RGB picture; its transparency stays.
void ConvertToSRGB(Tamarind::ImageTileArray& pixels, const platform::SRGBTransform& transform,
                   LProgressScope* progress = nullptr);
