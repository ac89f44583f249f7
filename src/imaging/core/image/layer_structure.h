// Groups and clipping, which are laid over the flat stack of an image's layers. Of a group, the stack holds from the
// bottom: a group end, the layers of the group, which may be groups again, and the folder.
#pragma once

#include <cstdint>
#include <vector>

#include "imaging/core/layers/section_divider_layer.h"

// The layer as a divider, or as a divider that is a folder; null when it is none.
const Tamarind::SectionDividerLayer* AsDivider(const CLayer& layer);
const Tamarind::SectionDividerLayer* AsFolder(const CLayer& layer);

// The folder of the innermost group around a layer; null when there is none.
const Tamarind::SectionDividerLayer* GetParentSection(const CLayer& layer);
// The last of the folders around a layer, from the inside, that all have their flag set; null when the first hasn't.
const Tamarind::SectionDividerLayer* GetOutermostFlaggedSection(const CLayer& layer);
int32_t GetNestingDepth(const CLayer& layer);  // in how many groups it lies
// Whether so many more levels of groups fit where the layer at `position` is; below 0 that means outside all groups.
bool CanNestAt(const CImage& image, int32_t position, int32_t extra_depth);
// Where the group end of a folder stands in the stack.
int32_t GetGroupBottom(const Tamarind::SectionDividerLayer& folder);
bool IsGroupEmpty(const Tamarind::SectionDividerLayer& folder);
bool IsFirstInGroup(const CLayer& layer);  // from the bottom
bool IsBottommost(const CLayer& layer);    // the last row of a list of layers that shows what open groups hold

// What a list of layers shows on one level, from the bottom: layers, and for each group its folder.
std::vector<CLayer*> GetTopLevelItems(CImage& image);
std::vector<CLayer*> GetGroupItems(const Tamarind::SectionDividerLayer& folder);

// Deletes a group with its layers, or only its two dividers.
void DeleteGroup(const Tamarind::SectionDividerLayer& folder, bool keep_contents);

// A clipping group is a layer and the clipped ones right above it, which show only where it does.
bool IsInClippingGroup(const CLayer& layer);
// What a layer shows on: itself unless it is clipped. Null for a clipped one without a base, which shows like any
// other.
const CLayer* FindClippingBase(const CLayer& layer);
bool IsClippingGroupBase(const CLayer& layer);
bool IsTopOfClippingGroup(const CLayer& layer);
bool AreInSameClippingGroup(const CLayer& a, const CLayer& b);
bool CanBeClipped(const CLayer& layer);
void ClipIfPossible(CLayer& layer);
void SetClippedIfPossible(CLayer& layer, bool clipped);  // unclips a layer that can't be clipped
void ReleaseClippingGroup(const CLayer& base);
// Lets a layer that was put into a clipping group join it, or dissolves what is left of the group above. Elsewhere a
// clipped layer stays so only with `keep`.
void AdjustClippingOnInsert(CLayer& layer, bool keep = true);

// Whether a layer, the base it is clipped to and all groups around it are visible.
bool IsEffectivelyVisible(const CLayer& layer);
