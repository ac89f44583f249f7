#include "imaging/editing/layer_enumerators.h"

#include <algorithm>
#include <unordered_set>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_id_list.h"
#include "imaging/core/image/layer_links.h"
#include "imaging/core/image/layer_structure.h"

namespace Tamarind {

namespace {

void Append(Layers& layers, const Layers& more) { layers.insert(layers.end(), more.begin(), more.end()); }

// A group's end comes with its folder alone: without it, the folder would reach down to the bottom.
Layers CollectFromTop(CImage& image, const CLayerFilterProc& filter) {
  Layers layers;
  for (int32_t position = image.GetLayerCount() - 1; position >= 0;) {
    CLayer& layer = image.GetLayer(position);
    const bool is_group_end = AsDivider(layer) && !AsFolder(layer);
    const Layers found = !is_group_end && filter(layer, position) ? CollectGroup(layer) : Layers{};
    Append(layers, found);
    position -= std::max(int32_t(found.size()), 1);
  }
  return layers;
}

bool IsAllowed(const CLayer& layer, const MergeableOptions& options) {
  if (!AsDivider(layer)) return options.allow_background || !layer.IsBackground();
  if (!options.allow_dividers) return false;
  if (!options.selected || AsFolder(layer)) return true;
  const CLayer* folder = GetParentSection(layer);
  return folder && options.selected->Contains(folder->GetLayerID());
}

}  // namespace

Layers CollectGroup(CLayer& layer, GroupWalk walk) {
  const SectionDividerLayer* folder = AsFolder(layer);
  CImage* image = layer.GetImage();
  if (!folder || !image) return {&layer};
  if (walk == GroupWalk::kItems) return GetGroupItems(*folder);
  Layers layers;
  for (int32_t position = image->GetLayerPosition(layer), bottom = GetGroupBottom(*folder); position >= bottom;
       --position)
    if (CLayer& member = image->GetLayer(position); walk == GroupWalk::kEverything || !AsDivider(member))
      layers.push_back(&member);
  return layers;
}

Layers CollectLinkedLayers(CLayer& layer, bool ignore_links) {
  if (ignore_links || !layer.GetImage() || !HasOtherLinkedLayers(layer)) return CollectGroup(layer);
  return CollectFromTop(*layer.GetImage(), [&](const CLayer& other, int32_t) { return AreLinked(layer, other); });
}

Layers CollectListedLayers(CImage& image, const LayerIDList& ids, bool ignore_groups) {
  Layers layers;
  for (const LayerID id : ids)
    if (CLayer* layer = image.FindLayerByID(id)) Append(layers, ignore_groups ? Layers{layer} : CollectGroup(*layer));
  return layers;
}

Layers CollectInStackOrder(CImage& image, const LayerIDList& ids) {
  return CollectFromTop(image, CIncludeSelected(ids));
}

Layers CollectSelectionLinkedLayers(CImage& image, const LayerIDList& ids, bool ignore_groups) {
  Layers layers;
  std::unordered_set<const CLayer*> known;
  for (CLayer* listed : CollectListedLayers(image, ids, ignore_groups))
    for (CLayer* layer : CollectLinkedLayers(*listed))
      if (known.insert(layer).second) layers.push_back(layer);
  return layers;
}

bool AnyLinkedLayerProtected(CLayer& layer, LayerLocks::Kind kind) {
  return layer.GetImage() && std::ranges::any_of(CollectLinkedLayers(layer),
                                                 [kind](const CLayer* linked) { return linked->IsLocked(kind, true); });
}

bool AreMergeable(const Layers& layers, const MergeableOptions& options) {
  const CLayer* unfinished = nullptr;  // the last layer of a clipping group whose base hasn't come yet
  for (const CLayer* layer : layers) {
    if (!layer->GetImage() || !IsAllowed(*layer, options)) return false;
    const CImage& image = *layer->GetImage();
    const bool fits = unfinished ? image.GetLayerPosition(*layer) + 1 == image.GetLayerPosition(*unfinished)
                                 : !IsInClippingGroup(*layer) || IsTopOfClippingGroup(*layer);
    if (!fits) return false;
    unfinished = layer->IsClipped() ? layer : nullptr;
  }
  return layers.size() >= 2 && !unfinished;
}

int32_t PositionAboveClippingGroup(const CLayer& layer) {
  NanoTrellis::Require(layer.GetImage() != nullptr);
  const CImage& image = *layer.GetImage();
  int32_t position = image.GetLayerPosition(layer) + 1;
  if (!layer.IsClipped())
    while (position < image.GetLayerCount() && image.GetLayer(position).IsClipped()) ++position;
  return position;
}

}  // namespace Tamarind
