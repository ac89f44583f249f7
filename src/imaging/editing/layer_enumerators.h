// The sets of layers that editing commands act on: groups, linked layers, listed ones. A group among them stands for
// its folder, all that it holds and its end, from the top down. The lists last until the stack changes.
#pragma once

#include <cstdint>
#include <vector>

#include "imaging/core/layers/layer_locks.h"

class CImage;
class CLayer;
class LayerIDList;

namespace Tamarind {

using Layers = std::vector<CLayer*>;

enum class GroupWalk {
  kItems,  // only what lies right in the group, from the bottom, a folder for each group in it
  kEverything,
  kWithoutDividers,
};

// The layers of a folder; any other layer stands alone.
Layers CollectGroup(CLayer& folder, GroupWalk walk = GroupWalk::kEverything);
// A layer and those linked to it, from the top down.
Layers CollectLinkedLayers(CLayer& layer, bool ignore_links = false);
// The listed layers, in that order; IDs without a layer are skipped. With `ignore_groups` a folder stands for itself.
Layers CollectListedLayers(CImage& image, const LayerIDList& ids, bool ignore_groups = false);
// The same from the top down, and each layer once.
Layers CollectInStackOrder(CImage& image, const LayerIDList& ids);
// The listed layers and all that are linked to them, each once.
Layers CollectSelectionLinkedLayers(CImage& image, const LayerIDList& ids, bool ignore_groups = false);

bool AnyLinkedLayerProtected(CLayer& layer, LayerLocks::Kind kind);

struct MergeableOptions {
  bool allow_dividers = true;
  bool allow_background = true;
  const LayerIDList* selected = nullptr;  // if given, only the ends of these groups are allowed
};

// Whether layers, listed from the top down, can become one: at least two, and clipping groups only as a whole.
bool AreMergeable(const Layers& layers, const MergeableOptions& options = {});

// Where a new layer goes above this one without coming between a base and the layers clipped to it.
int32_t PositionAboveClippingGroup(const CLayer& layer);

}  // namespace Tamarind
