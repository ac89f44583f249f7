#pragma once

#include "imaging/core/image/layer_renderer.h"

// The renderer behind every composite: draws layers from the bottom up, with their masks, blend modes and blending
// ranges, as groups, clipped to each other and knocking each other out. It has no state.
class LayerStackRenderer : public LayerRenderer {
 public:
  void RenderTile(LayerStack layers, Tamarind::ImageTile& tile) const override;
  std::optional<Tamarind::ImageTileArray> FindPlainPixels(LayerStack layers) const override;
};
