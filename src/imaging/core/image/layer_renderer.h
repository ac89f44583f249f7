#pragma once

#include <span>

class CLayer;

namespace Tamarind {
class ChannelBuffer;
class ImageTile;
}  // namespace Tamarind

// Layers of one image, the bottom one first.
using LayerStack = std::span<const CLayer* const>;

// Turns layers into pixels. The folder `editing` installs the one there is; images only know this much of it.
class LayerRenderer {
 public:
  virtual ~LayerRenderer() = default;

  // Fills the tile with the composite over its bounds, also outside the image. Safe on several threads at once.
  virtual void RenderTile(LayerStack layers, Tamarind::ImageTile& tile) const = 0;

  // The layer whose own pixels are the composite, because nothing else shows and it is drawn plainly; null when there
  // is none.
  virtual const CLayer* FindPlainLayer(LayerStack layers) const = 0;
};

void SetLayerRenderer(const LayerRenderer* renderer);  // stays the caller's
const LayerRenderer& GetLayerRenderer();
