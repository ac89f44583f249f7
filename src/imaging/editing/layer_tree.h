#pragma once

#include <vector>

#include "foundation/regions/grect.h"
#include "imaging/core/image/layer_renderer.h"

// A layer as it is drawn: with the layers that are clipped to it, or as the folder of a group with the group's layers.
struct LayerNode {
  const CLayer* layer;
  bool is_group = false;
  std::vector<LayerNode> members = {};  // of a group, the bottom one first
  std::vector<LayerNode> clipped = {};  // the bottom one first
};

// What has to be drawn of a flat stack to fill a rectangle. Hidden layers and groups are left out, and what can't show
// there. A clipped layer without a base counts as an ordinary one.
std::vector<LayerNode> BuildLayerTree(LayerStack layers, const GRect& rect);
