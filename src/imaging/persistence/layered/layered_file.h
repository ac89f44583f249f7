// What the sections of a layered file have in common.
#pragma once

#include <cstdint>

#include "foundation/text/four_char_code.h"
#include "imaging/core/layers/indexed_layer.h"
#include "imaging/persistence/hdr_toning.h"
#include "imaging/pixels/colors/color_space.h"

namespace Tamarind {

inline constexpr uint32_t kBlockHeaderSize = 12;  // signature, key and length
inline constexpr int32_t kMaxFileChannels = 56;

enum class ChannelCompression : int16_t {
  kRaw = 0,
  kPacked = 1,        // PackBits, behind a table of the rows' sizes
  kPackedInline = 2,  // PackBits, each row behind its size
};

struct VandelFormatSettings {
  ChannelCompression compression = ChannelCompression::kPacked;  // inline sizes need version 3
  bool use_version3 = false;                                     // which has no merged image
  bool write_composite = true;                                   // else the merged image is white
};

// What a file says about itself before its layers begin.
struct LayeredFileInfo {
  bool is_version3 = false;
  int32_t channels = 0;  // of the merged image, with the alpha channels
  GRect bounds;
  int depth = 8;
  ImageMode mode = ImageMode::kRGB;
  const ColorSpace* color_space = nullptr;  // of the layers; RGB for indexes, and for grey that has no space of its own
  IndexedLayer::Palette palette;
  HDRToningSettings toning;
  double horizontal_resolution = 72;
  double vertical_resolution = 72;

  int CountColorChannels() const {
    return mode == ImageMode::kGrayscale || mode == ImageMode::kIndexed ? 1 : color_space->GetChannelCount();
  }
};

// The layer of an image that is written in indexed mode, which knows one layer and no transparency but its palette's.
// Null for all others: their indexed layers are written as colours.
const IndexedLayer* GetSoleIndexedLayer(const CImage& image);

}  // namespace Tamarind
