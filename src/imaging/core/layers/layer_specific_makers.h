// How layer-specific settings get into descriptors and out of them again. The library knows no kind of them: whoever
// adds one registers its maker at start-up.
#pragma once

#include <memory>

#include "foundation/values/value.h"
#include "imaging/core/layers/layer_specific_settings.h"

namespace Tamarind {

class LayerSpecificSettingsMaker {
 public:
  virtual ~LayerSpecificSettingsMaker() = default;

  // Null when the descriptor isn't of its kind. `current` is what the layer has so far, and may be null.
  virtual std::unique_ptr<LayerSpecificSettings> Make(const ValueDictionary& descriptor,
                                                      const LayerSpecificSettings* current) const = 0;
};

// A maker must live as long as it is registered. One that was registered twice is unregistered twice.
void RegisterLayerSpecificSettingsMaker(const LayerSpecificSettingsMaker& maker);
void UnregisterLayerSpecificSettingsMaker(const LayerSpecificSettingsMaker& maker);

// What the first maker answers, in the order of their registration; null when none does.
std::unique_ptr<LayerSpecificSettings> MakeLayerSpecificSettings(const ValueDictionary& descriptor,
                                                                 const LayerSpecificSettings* current);

// What tells `settings` from `reference`; empty without settings.
ValueDictionary GetLayerSpecificDescriptor(const LayerSpecificSettings* settings,
                                           const LayerSpecificSettings* reference);

inline void TweenLayerSpecificSettings(LayerSpecificSettings& settings, const LayerSpecificSettings* from,
                                       const LayerSpecificSettings* to, int32_t step, int32_t steps) {
  settings.Interpolate(from, to, step, steps);
}

}  // namespace Tamarind
