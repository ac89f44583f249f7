#pragma once

#include "imaging/core/pixels/image_tile_array.h"

namespace Tamarind {

// FillScaled from pixels at hand, which looks only at those that show.
void FillScaled(ImageTile& tile, double scale, const ImageTileArray& source);

}  // namespace Tamarind
