#pragma once

#include <cstdint>
#include <optional>

#include "foundation/regions/grect.h"

class CLayer;
class SReadStream;
class SWriteStream;

namespace Tamarind {

// What a layer record says about the channels of its masks.
struct LayerMaskRecord {
  enum Flags : uint8_t {
    kUnlinked = 1,
    kDisabled = 2,
    kInverted = 4,  // never written
    kDrawn = 8,     // made for programs that don't know vector masks; no mask of the layer's own
  };
  struct Mask {
    GRect rect = {};
    uint8_t default_color = 0;  // outside of the rectangle
    uint8_t flags = 0;
  };

  std::optional<Mask> first;   // of kLayerMaskChannel
  std::optional<Mask> second;  // of kSecondMaskChannel; only read

  // With `render_vector_masks` a layer without a mask of its own may get a drawn one.
  static LayerMaskRecord FromLayer(const CLayer& layer, bool render_vector_masks);
  void Write(SWriteStream& stream) const;
  // What `size`, which stood in front of the record, has no room for stays 0. May stop before its end.
  static LayerMaskRecord Read(SReadStream& stream, uint32_t size);
};

// The rectangle of a layer or a mask. A reversed one is empty, and one near the last coordinates is refused.
GRect ReadRecordRect(SReadStream& stream);

}  // namespace Tamarind
