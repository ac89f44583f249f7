#pragma once

#include <optional>
#include <span>

#include "imaging/core/image/cache_source.h"

class CLayer;

// Layers of one image, the bottom one first.
using LayerStack = std::span<const CLayer* const>;

// Turns layers into pixels. The folder `editing` installs the one there is; images only know this much of it.
class LayerRenderer {
 public:
  virtual ~LayerRenderer() = default;

  // How to fill tiles inside `area` with the composite, also outside the image; valid while the layers stay as they
  // are. All of this is safe on several threads at once.
  virtual Tamarind::TileWork PrepareTiles(LayerStack layers, const GRect& area) const = 0;
  void RenderTile(LayerStack layers, Tamarind::ImageTile& tile) const {
    PrepareTiles(layers, tile.GetBounds()).fill(tile);
  }
  virtual void RenderChannel(LayerStack layers, Tamarind::ChannelBuffer& buffer, int channel) const = 0;

  // Whether there is one layer alone, and nothing but its opacity comes between its pixels and the composite.
  virtual bool IsSingleSimpleLayer(LayerStack layers) const = 0;

  // The composite without any work, when it is nothing but the pixels of one layer that covers the image exactly.
  virtual std::optional<Tamarind::ImageTileArray> FindPlainPixels(LayerStack layers) const = 0;
};

void SetLayerRenderer(const LayerRenderer* renderer);  // stays the caller's
const LayerRenderer& GetLayerRenderer();

// The bounds of all that a layer shows, what floats over it included; empty when it is hidden. Looks at pixels.
GRect GetLayerVisibleBounds(const CLayer& layer, bool with_effects);
GRect GetFloatingArea(const CLayer& layer);  // where a piece of it or of its mask floats
