// Groups and clipping, which are laid over the flat stack of an image's layers. Of a group, the stack holds from the
// bottom: a group end, the layers of the group, which may be groups again, and the folder.
#pragma once

#include <cstdint>

#include "imaging/core/layers/section_divider_layer.h"

// The folder of the innermost group around a layer; null when there is none.
const Tamarind::SectionDividerLayer* GetParentSection(const CLayer& layer);
// Where the group end of a folder stands in the stack.
int32_t GetGroupBottom(const Tamarind::SectionDividerLayer& folder);

// A clipping group is a layer and the clipped ones right above it, which show only where it does.
bool IsClippingGroupBase(const CLayer& layer);
bool CanBeClipped(const CLayer& layer);
void ReleaseClippingGroup(const CLayer& base);
// Lets a layer that was put into a clipping group join it, or dissolves what is left of the group above.
void AdjustClippingOnInsert(CLayer& layer);

// Whether a layer, the base it is clipped to and all groups around it are visible.
bool IsEffectivelyVisible(const CLayer& layer);
