/*
 * Links layers by giving them the same group number, with 0 for a layer that isn't linked. There
 * is no separate record of groups, so members and free numbers are found by going through the
 * layers of the image.
 */
#include "imaging/core/image/layer_links.h"

#include <set>
#include <vector>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

namespace {

constexpr int32_t kLastLinkGroup = 9999;

std::vector<CLayer*> FindOtherLinkedLayers(const CLayer& layer) {
  std::vector<CLayer*> others;
  CImage* image = layer.GetImage();
  if (!image || layer.GetLinkGroup() == 0) return others;
  for (int32_t position = 0; position < image->GetLayerCount(); ++position)
    if (CLayer& other = image->GetLayer(position); &other != &layer && AreLinked(layer, other))
      others.push_back(&other);
  return others;
}

}  // namespace

// Returns the lowest free number, so with 1, 2 and 4 taken it is 3. When all up to
// `kLastLinkGroup` are taken it returns 0, which as a group means unlinked.
int32_t NewLinkGroup(const CImage& image) {
  std::set<int32_t> taken;
  for (const CLayer* layer : image.GetLayerStack()) taken.insert(layer->GetLinkGroup());
  for (int32_t group = 1; group <= kLastLinkGroup; ++group)
    if (!taken.contains(group)) return group;
  return 0;
}

bool AreLinked(const CLayer& a, const CLayer& b) {
  return a.GetLinkGroup() != 0 && a.GetLinkGroup() == b.GetLinkGroup();
}

bool HasOtherLinkedLayers(const CLayer& layer) { return !FindOtherLinkedLayers(layer).empty(); }

void LinkLayers(CLayer& layer, CLayer& to) {
  NanoTrellis::Require(to.GetImage() != nullptr);
  // `to` must have its group first, since `layer` takes the number over from it.
  if (to.GetLinkGroup() == 0) to.SetLinkGroup(NewLinkGroup(*to.GetImage()));
  layer.SetLinkGroup(to.GetLinkGroup());
}

void Unlink(CLayer& layer) {
  // The others must be found while the layer still has its number, as the search finds nothing for
  // group 0.
  const std::vector<CLayer*> others = FindOtherLinkedLayers(layer);
  layer.SetLinkGroup(0);
  // A group of one links nothing, so the last member is released too. Of three linked layers, the
  // two that remain stay linked.
  if (others.size() == 1) others.front()->SetLinkGroup(0);
}
