// Groups of a layer's settings that frames and comps can take over from each other, or be compared by.
#pragma once

#include <cstdint>

#include "imaging/core/layers/layer_settings.h"

class CLayer;

// These aren't the numbers of a layer's `UnifyFlags`.
enum SettingsGroups : uint32_t {
  kVisibilitySettings = 1,  // with the switches of the masks
  kPositionSettings = 2,
  kStyleSettings = 4,
  kContentSettings = 8,  // of layers that make their own pixels
  kAllSettings = 0xFFFF,
  kAllButVisibility = kPositionSettings | kStyleSettings | kContentSettings,
};

// What a layer shares among all frames. A background shares all but its visibility: with another look it would be none.
uint32_t GetUnifiedGroups(const CLayer& layer);

void CopyLayerSettingsGroups(CLayerSettings& to, const CLayerSettings& from, uint32_t groups);

// Whether the groups are alike. Content counts as style here, and has no bit of its own. The switches of a mask count
// in full, or with `ignore_mask_states` only as far as they change how `layer` looks.
bool CompareLayerSettingsGroups(uint32_t groups, const CLayerSettings& a, const CLayerSettings& b, const CLayer& layer,
                                bool ignore_mask_states);
