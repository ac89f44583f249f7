#include "imaging/core/layers/layer_specific_makers.h"

#include <algorithm>
#include <vector>

namespace Tamarind {
namespace {

std::vector<const LayerSpecificSettingsMaker*>& GetMakers() {
  static std::vector<const LayerSpecificSettingsMaker*> makers;
  return makers;
}

}  // namespace

void RegisterLayerSpecificSettingsMaker(const LayerSpecificSettingsMaker& maker) { GetMakers().push_back(&maker); }

void UnregisterLayerSpecificSettingsMaker(const LayerSpecificSettingsMaker& maker) {
  auto& makers = GetMakers();
  if (const auto found = std::ranges::find(makers, &maker); found != makers.end()) makers.erase(found);
}

std::unique_ptr<LayerSpecificSettings> MakeLayerSpecificSettings(const ValueDictionary& descriptor,
                                                                 const LayerSpecificSettings* current) {
  for (const LayerSpecificSettingsMaker* maker : GetMakers())
    if (auto settings = maker->Make(descriptor, current)) return settings;
  return nullptr;
}

ValueDictionary GetLayerSpecificDescriptor(const LayerSpecificSettings* settings,
                                           const LayerSpecificSettings* reference) {
  ValueDictionary descriptor;
  if (settings) settings->GetDescriptor(descriptor, reference);
  return descriptor;
}

}  // namespace Tamarind
