#pragma once

#include <memory>
#include <vector>

#include "foundation/regions/grect.h"
#include "imaging/core/image/layer_filter.h"
#include "imaging/core/image/layer_renderer.h"

struct EffectLayout;

// A layer as it is drawn: with the layers that are clipped to it, or as the folder of a group with the group's layers.
struct LayerNode {
  enum class Kind {
    kLayer,
    kGroup,
    kBareGroup,  // its layers are drawn as if the folder had no settings
  };

  const CLayer* layer;
  Kind kind = Kind::kLayer;
  GRect reach = {};                                  // nothing is drawn outside
  bool ends_with_its_pixels = false;                 // nothing is drawn where the layer is blank either
  bool is_opaque = false;                            // its pixels are, all over its reach
  std::shared_ptr<const EffectLayout> effects = {};  // null unless it shows some
  std::vector<LayerNode> members = {};               // of a group, the bottom one first
  std::vector<LayerNode> clipped = {};               // the bottom one first

  // Whether drawing may change anything in the rectangle, as far as that is clear without looking at pixels.
  bool ShowsIn(const GRect& rect) const;
};

// Which layers of a stack are drawn. The layers in a folder that is left out count all the same, and so do those that
// are clipped to such a layer.
struct LayerChoice {
  CLayerFilterProc includes = {};  // none: all of them
  bool keeps_groups = true;        // else folders lose their settings, also those that are included
};

// What has to be drawn of a flat stack of an image's layers to fill a rectangle or any part of it. Hidden layers and
// groups are left out, and what can't show there. A clipped layer without a base counts as an ordinary one. The tree
// lasts as long as the layers stay as they are.
std::vector<LayerNode> BuildLayerTree(LayerStack layers, const GRect& rect, const LayerChoice& choice = {});
