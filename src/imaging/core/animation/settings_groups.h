// Groups of a layer's settings that frames can share or take over from each other.
#pragma once

#include <cstdint>

#include "imaging/core/layers/layer_settings.h"

enum SettingsGroups : uint32_t {
  kVisibilitySettings = 1,  // with what concerns the mask
  kPositionSettings = 2,
  kStyleSettings = 4,
  kAllSettings = 7,
};

inline void CopySettingsGroups(CLayerSettings& to, const CLayerSettings& from, uint32_t groups) {
  if (groups & kVisibilitySettings) to.CopyVisibilityAndMasksFrom(from);
  if (groups & kPositionSettings) to.CopyPositionFrom(from);
  if (groups & kStyleSettings) to.CopyAppearanceFrom(from);
}
