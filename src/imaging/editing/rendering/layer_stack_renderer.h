#pragma once

#include <vector>

#include "imaging/core/image/layer_renderer.h"
#include "imaging/editing/rendering/layer_tree.h"

// The renderer behind every composite: draws layers from the bottom up, with their masks, effects, blend modes and
// blending ranges, as groups, clipped to each other and knocking each other out. It has no state.
class LayerStackRenderer : public LayerRenderer {
 public:
  Tamarind::TileWork PrepareTiles(LayerStack layers, const GRect& area) const override;
  void RenderChannel(LayerStack layers, Tamarind::ChannelBuffer& buffer, int channel) const override;
  bool IsSingleSimpleLayer(LayerStack layers) const override;
  std::optional<Tamarind::ImageTileArray> FindPlainPixels(LayerStack layers) const override;
};

// The same for layers that have been chosen already.
Tamarind::TileWork PrepareTreeTiles(std::vector<LayerNode> nodes);
