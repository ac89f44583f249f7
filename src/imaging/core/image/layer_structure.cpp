#include "imaging/core/image/layer_structure.h"

#include "imaging/core/image/image.h"

using Tamarind::SectionDividerLayer;

namespace {

const SectionDividerLayer* AsDivider(const CLayer& layer) {
  return layer.GetLayerType() == LayerType::kSectionDivider ? static_cast<const SectionDividerLayer*>(&layer) : nullptr;
}

int32_t PositionOf(const CLayer& layer) { return layer.GetImage() ? layer.GetImage()->GetLayerPosition(layer) : -1; }

// The layer `distance` above this one, null beyond the stack.
CLayer* GetNeighbour(const CLayer& layer, int32_t distance) {
  const int32_t position = PositionOf(layer);
  if (position < 0) return nullptr;
  const int32_t neighbour = position + distance;
  if (neighbour < 0 || neighbour >= layer.GetImage()->GetLayerCount()) return nullptr;
  return &layer.GetImage()->GetLayer(neighbour);
}

void ReleaseRunFrom(CLayer* layer) {
  for (; layer && layer->IsClipped(); layer = GetNeighbour(*layer, 1)) layer->SetClipped(false);
}

}  // namespace

const SectionDividerLayer* GetParentSection(const CLayer& layer) {
  const int32_t start = PositionOf(layer);
  if (start < 0) return nullptr;
  const CImage& image = *layer.GetImage();
  int32_t depth = 0;
  for (int32_t position = start + 1; position < image.GetLayerCount(); ++position) {
    const SectionDividerLayer* divider = AsDivider(image.GetLayer(position));
    if (!divider) continue;
    if (!divider->IsFolder())
      ++depth;
    else if (depth-- == 0)
      return divider;
  }
  return nullptr;
}

int32_t GetGroupBottom(const SectionDividerLayer& folder) {
  const int32_t start = PositionOf(folder);
  if (start <= 0 || !folder.IsFolder()) return start;
  int32_t depth = 0;
  for (int32_t position = start - 1; position > 0; --position) {
    const SectionDividerLayer* divider = AsDivider(folder.GetImage()->GetLayer(position));
    if (!divider) continue;
    if (divider->IsFolder())
      ++depth;
    else if (depth-- == 0)
      return position;
  }
  return 0;
}

bool IsClippingGroupBase(const CLayer& layer) {
  const CLayer* above = GetNeighbour(layer, 1);
  return !layer.IsClipped() && above && above->IsClipped();
}

bool CanBeClipped(const CLayer& layer) {
  const CLayer* below = GetNeighbour(layer, -1);
  return below && !AsDivider(layer) && !AsDivider(*below);
}

void ReleaseClippingGroup(const CLayer& base) { ReleaseRunFrom(GetNeighbour(base, 1)); }

void AdjustClippingOnInsert(CLayer& layer) {
  const CLayer* above = GetNeighbour(layer, 1);
  const bool inside_group = above && above->IsClipped() && GetNeighbour(layer, -1);
  if (!CanBeClipped(layer)) {
    layer.SetClipped(false);
    if (inside_group) ReleaseClippingGroup(layer);
  } else if (inside_group) {
    layer.SetClipped(true);
  }
}

bool IsEffectivelyVisible(const CLayer& layer) {
  if (!layer.IsVisible()) return false;
  if (layer.IsClipped()) {
    const CLayer* base = &layer;
    while (base && base->IsClipped()) base = GetNeighbour(*base, -1);
    if (base && !base->IsVisible()) return false;  // a clipped layer without a base shows like any other
  }
  const CLayer* group = GetParentSection(layer);
  return !group || IsEffectivelyVisible(*group);
}
