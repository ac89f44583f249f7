/*
 * Does the blending, grey extraction and pixel packing for tiles whose planes 0, 1 and 2 are red,
 * green and blue. The methods work out addresses and row lengths and leave the loops over pixels
 * to the suites. The object holds no state, so what a call needs comes in through its arguments.
 * Where a mask or grey buffer is written here, it is materialized before its address is taken.
 */
#include "imaging/pixels/colors/rgb_color_space.h"

#include <cstring>

#include "foundation/memory/scratch_memory.h"
#include "imaging/pixels/adjustments/color_blend_params.h"
#include "imaging/pixels/adjustments/tile_mapping.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/memory/memory_suite.h"

namespace Tamarind {

// The static is built at the first call, and later calls return the same address, on which
// comparing spaces relies.
const RGBColorSpace* RGBColorSpace::Instance() {
  static const RGBColorSpace space;
  return &space;
}

void RGBColorSpace::SetPixelColor(const Color& color, ImageTile& pixel) const { FillOpaque(pixel, color.GetRGB8()); }

void RGBColorSpace::GetBlackAndWhite(ImageTile& black, ImageTile& white) const {
  SetPixelColor(Color(0, 0, 0), black);
  SetPixelColor(Color(255, 255, 255), white);
}

// Black wins under darken and multiply, white under lighten and screen, whatever lies below. One
// channel off is enough to fail: multiplying by (0, 0, 1) still lets some blue through.
bool RGBColorSpace::ColorCoversBackdrop(BlendMode mode, const Color& color) const {
  const auto is_all = [&](uint8_t value) {
    // The colour is tested as a pixel of this space, so one given in another model is judged by
    // its converted bytes.
    const PixelImageTile pixel(color, this, false);
    for (int i = 0; i < GetChannelCount(); ++i) {
      if (*pixel.GetPlane(i) != value) return false;
    }
    return true;
  };
  switch (mode) {
    case BlendMode::kNormal:
    case BlendMode::kDissolve:
      return true;
    case BlendMode::kDarken:
    case BlendMode::kMultiply:
      return is_all(0);
    case BlendMode::kLighten:
    case BlendMode::kScreen:
      return is_all(255);
    default:
      return false;
  }
}

// The set holds either all three channels or none; an empty set leaves each channel to be blended
// by itself.
ChannelBitSet RGBColorSpace::PrepareBlend(BlendMode mode) const {
  ChannelBitSet together;
  if (BlendsWholeColors(mode) || mode == BlendMode::kSaturate || mode == BlendMode::kDesaturate) {
    for (uint32_t i = 0; i < 3; ++i) together.Add(i);
  }
  return together;
}

void RGBColorSpace::BlendNonSeparable(const ImageTile& source, ChannelBuffer& mask, ImageTile& destination,
                                      BlendMode mode) const {
  BlendSuite::BlendColors(mode, MakeColorBlendParams<3>(source, mask, destination));
}

void RGBColorSpace::ExtractGray(const ImageTile& source, ChannelBuffer& gray) const {
  gray.Materialize();
  ConversionSuite::RGBPlanesToGray(source.GetPlane(0), source.GetPlane(1), source.GetPlane(2), gray.GetBase(),
                                   source.GetHeight(), source.GetWidth(), source.GetRowBytes(), gray.GetRowBytes());
}

void RGBColorSpace::ApplyGrayBlendRange(const ImageTile& source, ChannelBuffer& mask, const uint8_t* table,
                                        bool weigh_by_tile_mask) const {
  mask.Materialize();
  // The tile's mask has the same row length as its planes, so the source's row bytes are passed
  // for both. Without weighing, a null takes the mask's place.
  BlendSuite::BlendRangeWeightGrayAlphaMasked8({source.GetPlane(0), source.GetPlane(1), source.GetPlane(2)}, nullptr,
                                               mask.GetBase(), weigh_by_tile_mask ? source.GetMask() : nullptr,
                                               source.GetHeight(), source.GetWidth(), source.GetRowBytes(),
                                               mask.GetRowBytes(), source.GetRowBytes(), table);
}

// A NativeQuad lies in memory as blue, green, red, alpha. Tiles without a mask take the alpha from, or leave it in, a
// row of their own.

void RGBColorSpace::PackPixels(const ImageTile& source, NativeQuad* pixels, ptrdiff_t row_bytes) const {
  const int32_t width = source.GetWidth();
  // One row of 255 serves for the whole height; with a mask the buffer stays empty.
  StScratchBuffer opaque(source.HasMask() ? 0 : size_t(width));
  if (opaque.size() != 0) std::memset(opaque.data(), 255, opaque.size());
  for (int32_t y = 0; y < source.GetHeight(); ++y) {
    const ptrdiff_t offset = y * source.GetRowBytes();
    MemorySuite::Interleave4(source.GetPlane(2) + offset, source.GetPlane(1) + offset, source.GetPlane(0) + offset,
                             source.HasMask() ? source.GetMask() + offset : opaque.data(),
                             reinterpret_cast<uint8_t*>(pixels) + y * row_bytes, 1, width, 0, 0);
  }
}

void RGBColorSpace::UnpackPixels(const NativeQuad* pixels, ptrdiff_t row_bytes, ImageTile& destination) const {
  const int32_t width = destination.GetWidth();
  // Each row overwrites the alpha that the row before left here, and it is then dropped.
  StScratchBuffer unused(destination.HasMask() ? 0 : size_t(width));
  for (int32_t y = 0; y < destination.GetHeight(); ++y) {
    const ptrdiff_t offset = y * destination.GetRowBytes();
    MemorySuite::Deinterleave4(reinterpret_cast<const uint8_t*>(pixels) + y * row_bytes,
                               destination.GetPlane(2) + offset, destination.GetPlane(1) + offset,
                               destination.GetPlane(0) + offset,
                               destination.HasMask() ? destination.GetMask() + offset : unused.data(), 1, width, 0, 0);
  }
}

}  // namespace Tamarind
