#pragma once

#include "imaging/pixels/tiles/image_tile_array.h"

namespace Tamarind {

// FillScaled from pixels at hand, which looks only at those that show.
void FillScaled(ImageTile& tile, double scale, const ImageTileArray& source);

}  // namespace Tamarind
