/*
 * Sorts a list of layer IDs by the stack of an image, and widens or narrows it by folders and
 * links. The list holds no layers, so each method looks its IDs up in the image it is given. The
 * methods that follow folders or links gather what they need from the list before they change it,
 * so that their own additions and removals don't affect the outcome.
 */
#include "imaging/core/image/layer_id_list.h"

#include <set>
#include <utility>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/core/image/layer_structure.h"

using Tamarind::SectionDividerLayer;

std::vector<const CLayer*> LayerIDList::GetLayers(const CImage& image) const {
  std::vector<const CLayer*> layers;
  for (const LayerID id : ids_) {
    layers.push_back(image.FindLayerByID(id));
    if (!layers.back()) NanoTrellis::ThrowNullPointerException();
  }
  return layers;
}

void LayerIDList::SortByPosition(const CImage& image) {
  std::vector<std::pair<int32_t, LayerID>> placed;
  for (const LayerID id : ids_) placed.emplace_back(image.GetLayerPositionByID(id), id);
  // Pairs compare by position first. IDs 7, 3 and 9 at positions 2, 0 and 1 become 3, 9, 7.
  std::ranges::sort(placed);
  std::ranges::transform(placed, ids_.begin(), [](const auto& entry) { return entry.second; });
  sorted_ = true;
}

LayerID LayerIDList::GetTopLayerID(const CImage& image) {
  // Asking for the top layer may reorder the list itself, so indices taken before the call may no
  // longer fit.
  if (!sorted_) SortByPosition(image);
  return IsEmpty() ? kNoLayer : ids_.back();
}

LayerID LayerIDList::GetBottomLayerID(const CImage& image) {
  if (!sorted_) SortByPosition(image);
  return IsEmpty() ? kNoLayer : ids_.front();
}

void LayerIDList::RemoveGroupEnds(const CImage& image) {
  for (const CLayer* layer : image.GetLayerStack())
    if (AsDivider(*layer) && !AsFolder(*layer)) Remove(layer->GetLayerID());
}

// Decides by the list as it was, so that a folder which goes still takes its members along.
void LayerIDList::RemoveNestedLayers(const CImage& image) {
  const LayerIDList listed = *this;
  for (const CLayer* layer : GetLayers(image)) {
    // Looks no further than the direct parent. If A holds B and B holds C, listing A and C keeps
    // C, while listing all three leaves A.
    const SectionDividerLayer* folder = GetParentSection(*layer);
    if (folder && listed.Contains(folder->GetLayerID())) Remove(layer->GetLayerID());
  }
}

void LayerIDList::AddGroupMembers(const CImage& image) {
  const std::vector<const CLayer*> listed = GetLayers(image);
  for (int32_t position = image.GetLayerCount() - 1; position > 0; --position) {
    const SectionDividerLayer* folder = AsFolder(image.GetLayer(position));
    if (!folder || std::ranges::find(listed, folder) == listed.end()) continue;
    // Moves the outer loop's own position along. A listed folder at 5 with its bottom at 2 adds 4,
    // 3 and 2, and the search goes on at 1, so folders nested inside are not visited again.
    for (const int32_t bottom = GetGroupBottom(*folder); position > bottom;) Add(image.GetLayerIDAt(--position));
  }
}

void LayerIDList::AddLinkedLayers(const CImage& image) {
  std::set<int32_t> groups;
  for (const CLayer* layer : GetLayers(image)) groups.insert(layer->GetLinkGroup());
  // Group 0 means not linked. If it stayed, one unlinked layer in the list would bring in all the
  // others.
  groups.erase(0);
  for (const CLayer* layer : image.GetLayerStack())
    if (groups.contains(layer->GetLinkGroup())) Add(layer->GetLayerID());
}
