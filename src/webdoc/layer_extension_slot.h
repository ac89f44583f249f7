#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <utility>

#include "imaging/core/layers/layer.h"

// Where layers keep their extension of one class, for as long as that is registered.
template <class Extension>
class LayerExtensionSlot {
 public:
  static void Register() {
    if (!slot_)
      slot_ = Tamarind::GetLayerExtensions().Register([](CLayer& layer) { return std::make_unique<Extension>(layer); });
  }
  static void Unregister() {
    if (slot_) Tamarind::GetLayerExtensions().Unregister(*std::exchange(slot_, std::nullopt));
  }

  // Null for a layer that was made before the registration.
  static Extension* Find(const CLayer& layer) {
    return slot_ ? dynamic_cast<Extension*>(layer.GetExtension(*slot_)) : nullptr;
  }

 private:
  static inline std::optional<size_t> slot_;
};
