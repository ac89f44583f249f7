#pragma once

#include <span>

#include "imaging/editing/rendering/layer_tree.h"
#include "imaging/pixels/tiles/image_tile.h"

// Fills a tile with the composite of layers, the bottom one first. It takes several scratch tiles of the same size.
// No pixel depends on the tile's bounds.
void PaintLayers(std::span<const LayerNode> nodes, Tamarind::ImageTile& tile);
