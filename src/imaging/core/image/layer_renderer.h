#pragma once

#include <optional>
#include <span>

#include "imaging/core/pixels/image_tile_array.h"

class CLayer;

// Layers of one image, the bottom one first.
using LayerStack = std::span<const CLayer* const>;

// Turns layers into pixels. The folder `editing` installs the one there is; images only know this much of it.
class LayerRenderer {
 public:
  virtual ~LayerRenderer() = default;

  // Fills the tile with the composite over its bounds, also outside the image. Safe on several threads at once.
  virtual void RenderTile(LayerStack layers, Tamarind::ImageTile& tile) const = 0;

  // The composite without any work, when it is nothing but the pixels of one layer that covers the image exactly.
  virtual std::optional<Tamarind::ImageTileArray> FindPlainPixels(LayerStack layers) const = 0;
};

void SetLayerRenderer(const LayerRenderer* renderer);  // stays the caller's
const LayerRenderer& GetLayerRenderer();
