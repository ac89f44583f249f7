#pragma once

#include <span>

#include "imaging/core/pixels/image_tile.h"
#include "imaging/editing/layer_tree.h"

// Draws layers over what a tile holds, the bottom one first. It takes several scratch tiles of the same size, so give
// it small ones.
void PaintLayers(std::span<const LayerNode> nodes, Tamarind::ImageTile& destination);
