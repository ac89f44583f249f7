#pragma once

#include <cstdint>

#include "foundation/text/four_char_code.h"
#include "foundation/text/string_key.h"
#include "foundation/text/unicode_string.h"

class CImage;

// The name of a layer, and how it came about.
struct LayerName {
  enum class Kind : uint32_t {
    kUser = FourCC("user"),      // given by the user or the document
    kNumbered = FourCC("layr"),  // made up; a layer that takes another one's place drops it
    kBackground = FourCC("bgnd"),
    kEffect = FourCC("fxlr"),  // of a layer that was made from an effect
  };

  NanoTrellis::UnicodeString text;
  Kind kind = Kind::kUser;

  friend bool operator==(const LayerName&, const LayerName&) = default;
};

LayerName MakeNumberedLayerName(int32_t number);  // "Layer 1"
LayerName MakeBackgroundLayerName();
// The English text of the key, never a translated one, with the name of the effect's layer for its ^0.
LayerName MakeEffectLayerName(const NanoTrellis::StringKey& key, const LayerName& layer_name);
NanoTrellis::UnicodeString MakeTransparencyChannelName();

// A name that no layer of the image has: the next free number, or for a copy of a layer its name with "copy" behind it.
LayerName MakeUniqueLayerName(const CImage& image, const LayerName* copied = nullptr);
