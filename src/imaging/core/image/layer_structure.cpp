/*
 * Reads groups and clipping out of the flat layer stack, where position 0 is the bottom. Groups
 * are found by counting dividers: GetParentSection walks up to the enclosing folder,
 * GetGroupBottom walks down to the matching group end, and the other group functions build on
 * these two. Clipping is a flag on each layer, so a clipping group is found by looking at
 * neighbours. Nothing is cached, so results hold only until the stack changes.
 */
#include "imaging/core/image/layer_structure.h"

#include <algorithm>

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

using Tamarind::SectionDividerLayer;

namespace {

constexpr int32_t kMaxNestingDepth = 5;

// A layer outside an image has the position -1, which the callers treat as having no neighbours
// and no group.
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
  // Stops at the first layer that isn't clipped, so the next clipping group further up stays
  // intact.
  for (; layer && layer->IsClipped(); layer = GetNeighbour(*layer, 1)) layer->SetClipped(false);
}

std::vector<CLayer*> GetItems(CImage& image, int32_t first, int32_t last) {
  std::vector<CLayer*> items;
  for (int32_t position = last; position >= first; --position) {
    items.push_back(&image.GetLayer(position));
    // Jumps to the group end, and the loop's own step then goes below it. With an end at 1, a
    // layer at 2, its folder at 3 and plain layers at 0 and 4, the walk visits 4, 3 and 0, and the
    // reversal gives 0, 3, 4.
    if (const SectionDividerLayer* folder = AsFolder(*items.back())) position = GetGroupBottom(*folder);
  }
  std::ranges::reverse(items);
  return items;
}

}  // namespace

const SectionDividerLayer* AsDivider(const CLayer& layer) {
  // The cast relies on the layer type alone, so only a SectionDividerLayer may report
  // kSectionDivider.
  return layer.GetLayerType() == LayerType::kSectionDivider ? static_cast<const SectionDividerLayer*>(&layer) : nullptr;
}

const SectionDividerLayer* AsFolder(const CLayer& layer) {
  const SectionDividerLayer* divider = AsDivider(layer);
  return divider && divider->IsFolder() ? divider : nullptr;
}

const SectionDividerLayer* GetParentSection(const CLayer& layer) {
  const int32_t start = PositionOf(layer);
  if (start < 0) return nullptr;
  const CImage& image = *layer.GetImage();
  // Counts the groups entered on the way up. A group end opens one that lies beside the layer, and
  // its folder closes it again; a folder met at depth 0 encloses the layer. The search starts
  // above the layer, so a folder gets its parent, but a group end gets its own folder.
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

const SectionDividerLayer* GetOutermostFlaggedSection(const CLayer& layer) {
  const SectionDividerLayer* outermost = nullptr;
  // The first folder without the flag ends the walk, even if one further out has it.
  for (auto* folder = GetParentSection(layer); folder && folder->GetFlag(); folder = GetParentSection(*folder))
    outermost = folder;
  return outermost;
}

int32_t GetNestingDepth(const CLayer& layer) {
  int32_t depth = 0;
  for (const CLayer* folder = GetParentSection(layer); folder; folder = GetParentSection(*folder)) ++depth;
  return depth;
}

bool CanNestAt(const CImage& image, int32_t position, int32_t extra_depth) {
  // Inside three groups, 5 - 3 leaves room for two more levels.
  return extra_depth <= kMaxNestingDepth - (position < 0 ? 0 : GetNestingDepth(image.GetLayer(position)));
}

// The mirror image of GetParentSection: going down, folders open nested groups and group ends
// close them. A layer that isn't a folder yields its own position, and one outside an image -1.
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
  // Position 0 isn't looked at. It is the answer both when the group end stands there and when the
  // folder has no end at all.
  return 0;
}

bool IsGroupEmpty(const SectionDividerLayer& folder) { return GetGroupBottom(folder) >= PositionOf(folder) - 1; }

bool IsFirstInGroup(const CLayer& layer) {
  const SectionDividerLayer* folder = GetParentSection(layer);
  return folder && GetGroupBottom(*folder) + 1 == PositionOf(layer);
}

bool IsBottommost(const CLayer& layer) {
  const int32_t position = PositionOf(layer);
  if (position <= 0) return position == 0;
  // A group that reaches down to the bottom is the last row itself when it is closed, or when it
  // is open with only its end below it. Otherwise the rows of its contents follow.
  if (const SectionDividerLayer* folder = AsFolder(layer); folder && GetGroupBottom(*folder) == 0)
    return folder->GetKind() == SectionDividerLayer::Kind::kClosedFolder || position == 1;
  return position == 1 && IsFirstInGroup(layer);
}

std::vector<CLayer*> GetTopLevelItems(CImage& image) { return GetItems(image, 0, image.GetLayerCount() - 1); }

std::vector<CLayer*> GetGroupItems(const SectionDividerLayer& folder) {
  if (!folder.GetImage()) return {};
  return GetItems(*folder.GetImage(), GetGroupBottom(folder) + 1, PositionOf(folder) - 1);
}

void DeleteGroup(const SectionDividerLayer& folder, bool keep_contents) {
  NanoTrellis::Require(folder.GetImage() != nullptr);
  // Both positions are captured before the deletion starts, since it changes the stack that they
  // are worked out from.
  const auto is_doomed = [keep_contents, top = PositionOf(folder), bottom = GetGroupBottom(folder)](const CLayer& layer,
                                                                                                    int32_t position) {
    // A folder that lacks its end reaches down to the bottom layer, which is then part of the contents.
    return !keep_contents || position == top || (position == bottom && AsDivider(layer));
  };
  folder.GetImage()->DeleteLayerRange(GetGroupBottom(folder), PositionOf(folder), nullptr, is_doomed);
}

bool IsInClippingGroup(const CLayer& layer) { return layer.IsClipped() || IsClippingGroupBase(layer); }

bool IsTopOfClippingGroup(const CLayer& layer) {
  if (!layer.IsClipped()) return false;
  const CLayer* above = GetNeighbour(layer, 1);
  // At the top of the stack there is nothing above, and a clipped layer then counts unless it is
  // also the bottom one, which has no base.
  return above ? !above->IsClipped() : PositionOf(layer) > 0;
}

bool AreInSameClippingGroup(const CLayer& a, const CLayer& b) {
  if (!a.GetImage() || a.GetImage() != b.GetImage() || !IsInClippingGroup(a) || !IsInClippingGroup(b)) return false;
  const int32_t top = std::max(PositionOf(a), PositionOf(b));
  // The lower layer may be the base, so the check starts above it. With bases at 2 and 5, layers 3
  // and 6 are apart because 5 isn't clipped.
  for (int32_t position = std::min(PositionOf(a), PositionOf(b)) + 1; position <= top; ++position)
    if (!a.GetImage()->GetLayer(position).IsClipped()) return false;
  return true;
}

const CLayer* FindClippingBase(const CLayer& layer) {
  const CLayer* base = &layer;
  while (base && base->IsClipped()) base = GetNeighbour(*base, -1);
  return base;
}

bool IsClippingGroupBase(const CLayer& layer) {
  const CLayer* above = GetNeighbour(layer, 1);
  return !layer.IsClipped() && above && above->IsClipped();
}

bool CanBeClipped(const CLayer& layer) {
  const CLayer* below = GetNeighbour(layer, -1);
  // Dividers can neither be clipped nor serve as a base.
  return below && !AsDivider(layer) && !AsDivider(*below);
}

void ClipIfPossible(CLayer& layer) {
  if (CanBeClipped(layer)) layer.SetClipped(true);
}

void SetClippedIfPossible(CLayer& layer, bool clipped) { layer.SetClipped(clipped && CanBeClipped(layer)); }

void ReleaseClippingGroup(const CLayer& base) { ReleaseRunFrom(GetNeighbour(base, 1)); }

void AdjustClippingOnInsert(CLayer& layer, bool keep) {
  const CLayer* above = GetNeighbour(layer, 1);
  // Being right below a clipped layer means standing inside its group, unless the new layer is at
  // the very bottom, where it becomes the base instead.
  const bool inside_group = above && above->IsClipped() && GetNeighbour(layer, -1);
  SetClippedIfPossible(layer, inside_group || (keep && layer.IsClipped()));
  // A divider can't join, and it cuts the clipped layers above off from their base, so they are
  // released.
  if (inside_group && !layer.IsClipped()) ReleaseClippingGroup(layer);
}

bool IsEffectivelyVisible(const CLayer& layer) {
  const CLayer* base = FindClippingBase(layer);
  // A clipped layer without a base depends only on its own visibility here. The recursion below
  // puts the folder through the same test, its own groups included.
  if (!layer.IsVisible() || (base && !base->IsVisible())) return false;
  const CLayer* group = GetParentSection(layer);
  return !group || IsEffectivelyVisible(*group);
}
