#pragma once

#include <cstddef>
#include <cstdint>

#include "foundation/values/native_quad.h"
#include "imaging/core/pixels/channel_bit_set.h"
#include "imaging/core/pixels/color_record.h"
#include "imaging/suites/blend_mode.h"

namespace Tamarind {

class ChannelBuffer;
class Color;
class ImageTile;

// Image modes of the editor's documents.
enum class ImageMode : int32_t {
  kBitmap = 0,
  kGrayscale = 1,
  kIndexed = 2,
  kRGB = 3,
  kCMYK = 4,
  kMultichannel = 7,
  kDuotone = 8,
  kLab = 9,
};

// What a layer of pixels says about its colours; the numbers are those of stored layers.
enum class PixelLayerType : int32_t { kRGB = 0, kCMYK = 1, kLab = 2, kGray = 3 };

// How the colour channels of a picture are laid out, and the pixel work for which they are needed together. There is
// one object for each colour space, without state; they are compared by address and never copied. Two tiles in one call
// have the same size and this colour space.
class ColorSpace {
 public:
  ColorSpace() = default;
  ColorSpace(const ColorSpace&) = delete;
  ColorSpace& operator=(const ColorSpace&) = delete;
  virtual ~ColorSpace() = default;

  virtual int GetChannelCount() const = 0;  // at most 4
  virtual ImageMode GetImageMode() const = 0;
  virtual ColorCode GetColorCode() const = 0;
  virtual PixelLayerType GetPixelLayerType() const = 0;

  // Turns the colour into the tile's one pixel, opaque.
  virtual void SetPixelColor(const Color& color, ImageTile& pixel) const = 0;
  virtual void GetBlackAndWhite(ImageTile& black, ImageTile& white) const = 0;

  // Whether this colour, laid over anything in this mode, gives the same result.
  virtual bool ColorCoversBackdrop(BlendMode mode, const Color& color) const = 0;

  // The colour channels that must be blended together in this mode. BlendNonSeparable does that; the caller blends the
  // other channels one by one.
  virtual ChannelBitSet PrepareBlend(BlendMode mode) const = 0;
  // Blends `source`, which may be a single pixel, into `destination`, weighted by `mask`.
  virtual void BlendNonSeparable(const ImageTile& source, ChannelBuffer& mask, ImageTile& destination,
                                 BlendMode mode) const = 0;

  virtual void ExtractGray(const ImageTile& source, ChannelBuffer& gray) const = 0;
  // Lowers `mask` by what `table` (256 weights) says about the brightness of each pixel; with `weigh_by_tile_mask` only
  // as far as the pixel is opaque.
  virtual void ApplyGrayBlendRange(const ImageTile& source, ChannelBuffer& mask, const uint8_t* table,
                                   bool weigh_by_tile_mask) const = 0;

  // Planes to pixels of four bytes and back. A tile without a mask gives 255 and doesn't take any.
  virtual void PackPixels(const ImageTile& source, NativeQuad* pixels, ptrdiff_t row_bytes) const = 0;
  virtual void UnpackPixels(const NativeQuad* pixels, ptrdiff_t row_bytes, ImageTile& destination) const = 0;

  // What colour channels hold where nothing is: 0, 128 or 255.
  virtual uint8_t GetBackgroundValue() const = 0;
};

}  // namespace Tamarind
