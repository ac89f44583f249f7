/*
 * Turns the unify flags of a layer into a bit mask of settings groups, and copies or compares
 * settings by such a mask. The mask is the only link between these steps, and nothing is kept from
 * one call to the next.
 */
#include "imaging/core/animation/settings_groups.h"

#include <array>

#include "imaging/core/layers/layer.h"

namespace {

std::array<bool, 5> GetMaskStates(const CLayerSettings& settings) {
  return {settings.GetLayerMaskEnabled(), settings.GetLayerMaskLinked(), settings.GetVectorMaskEnabled(),
          settings.GetVectorMaskLinked(), settings.GetVectorMaskInverted()};
}

}  // namespace

uint32_t GetUnifiedGroups(const CLayer& layer) {
  const uint32_t flags = layer.GetFlags();
  // All bits of the mask have to be set; a test for non-zero would take a single flag for the
  // whole.
  if ((flags & kUnifyAll) == kUnifyAll) return kAllSettings;
  uint32_t groups = layer.IsBackground() ? uint32_t{kAllButVisibility} : 0;
  if (flags & kUnifyVisibility) groups |= kVisibilitySettings;
  if (flags & kUnifyPosition) groups |= kPositionSettings;
  // Style brings content along, giving 4 | 8 = 12, while content alone gives 8 and leaves the
  // style free.
  if (flags & kUnifyStyle) groups |= kStyleSettings | kContentSettings;
  if (flags & kUnifyContent) groups |= kContentSettings;
  return groups;
}

void CopyLayerSettingsGroups(CLayerSettings& to, const CLayerSettings& from, uint32_t groups) {
  // Only the exact value 0xFFFF assigns the whole object. The four bits together, 15, go through
  // the partial copies instead.
  if (groups == kAllSettings) {
    to = from;
    return;
  }
  if (groups & kVisibilitySettings) to.CopyVisibilityAndMasksFrom(from);
  if (groups & kPositionSettings) to.CopyPositionFrom(from);
  if (groups & kStyleSettings) to.CopyAppearanceFrom(from);
  if (groups & kContentSettings) to.CopyLayerSpecificFrom(from);
}

bool CompareLayerSettingsGroups(uint32_t groups, const CLayerSettings& a, const CLayerSettings& b, const CLayer& layer,
                                bool ignore_mask_states) {
  const bool has_mask = layer.HasLayerMask(), has_path = layer.HasVectorMask();
  if (groups & kVisibilitySettings) {
    if (!a.MaskFlagsEqual(b, has_mask, has_path)) return false;
    if (!ignore_mask_states && GetMaskStates(a) != GetMaskStates(b)) return false;
  }
  if (groups & kPositionSettings && !a.PositionsEqual(b, has_mask, has_path)) return false;
  // Without the style bit nothing is left to differ, so a mask of 8 alone finds any two settings
  // alike.
  return !(groups & kStyleSettings) || (a.AppearanceEqual(b) && a.LayerSpecificEquivalent(b));
}
