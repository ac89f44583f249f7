#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

#include "imaging/core/image/image_extension.h"
#include "imaging/core/layers/layer_extension.h"

// Where images or layers keep their extension of one class, for as long as that is registered. Both steps may be
// repeated, but not while another thread works on an image.
template <class Extension, class Owner, auto GetRegistry>
class ExtensionSlot {
 public:
  static size_t Register() {
    if (!slot_) slot_ = GetRegistry().Register(Make);
    return *slot_;
  }
  // Owners that exist keep what they have, but nobody finds it any more.
  static void Unregister() {
    if (slot_) GetRegistry().Unregister(*std::exchange(slot_, std::nullopt));
  }

  // Null for an owner that was made before the registration.
  static Extension* Find(const Owner& owner) {
    return slot_ ? dynamic_cast<Extension*>(owner.GetExtension(*slot_)) : nullptr;
  }
  static Extension& Get(const Owner& owner) {
    Extension* extension = Find(owner);
    NanoTrellis::Require(extension != nullptr);
    return *extension;
  }

 private:
  static std::unique_ptr<Extension> Make(Owner& owner) {
    if constexpr (std::is_constructible_v<Extension, Owner&>)
      return std::make_unique<Extension>(owner);
    else
      return std::make_unique<Extension>();
  }

  static inline std::optional<size_t> slot_;
};

template <class Extension>
using ImageExtensionSlot = ExtensionSlot<Extension, CImage, Tamarind::GetImageExtensions>;
template <class Extension>
using LayerExtensionSlot = ExtensionSlot<Extension, CLayer, Tamarind::GetLayerExtensions>;
