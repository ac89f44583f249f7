#pragma once

#include "imaging/core/pixels/image_tile_array.h"

// Gives every fully transparent pixel the colour of an opaque one nearby, so that mixing neighbours at the edge of a
// layer finds no colours that nobody has seen. Opacity stays as it is.
void SpreadColors(Tamarind::ImageTileArray& image);
