#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "foundation/values/native_quad.h"
#include "imaging/pixels/colors/color_record.h"
#include "imaging/pixels/tiles/channel_bit_set.h"
#include "imaging/suites/blend_mode.h"

namespace platform {
class ColorProfile;
}

namespace Tamarind {

class ChannelBuffer;
class Color;
class ImageTile;

// See adjustment_tables.h.
struct ColorBalanceTables;
struct ColorBalanceValues;
struct ColorizeTables;
struct GradientMapRamps;
struct HueRange;
struct HueSaturationTables;
struct HueShift;
struct MixerWeights;
struct SelectiveColorTables;
using HueRanges = std::array<HueRange, 6>;
using MixerRow = std::array<int16_t, 5>;     // for each of four channels, and a constant
using XYZFactors = std::array<uint16_t, 3>;  // 32768 is 1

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

// What a channel is mixed with where it isn't opaque: nothing, or 0, 128 or 255.
enum class MatteKind : int32_t { kNone = 0, kBlack = 1, kMiddle = 2, kWhite = 3 };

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
  virtual platform::ColorProfile GetProfile() const;  // none: no space has a profile of its own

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
  // Spaces without such a form do nothing.
  virtual void PackPixels(const ImageTile& /*source*/, NativeQuad*, ptrdiff_t /*row_bytes*/) const {}
  virtual void UnpackPixels(const NativeQuad*, ptrdiff_t /*row_bytes*/, ImageTile& /*destination*/) const {}

  // What colour channels hold where nothing is: 0, 128 or 255.
  virtual uint8_t GetBackgroundValue() const = 0;
  // The matte that suits a channel when `wanted` is asked for. Transparency, channel -1, has none.
  virtual MatteKind GetChannelMatte(int channel, MatteKind wanted) const;
  // Whether channel 0 is a lightness that brightness and contrast may map alone.
  virtual bool TonesFirstChannelOnly() const { return false; }
  // Whether levels and curves have a setting for all channels together, on top of those for each.
  virtual bool HasCompositeChannel() const = 0;

  // --- Adjustments
  //
  // Each writes all colour planes of `destination`, which may be `source`, and leaves its mask alone. Tables must come
  // from the builders of the same space, which limit their settings to what makes sense.

  // Each channel gets its ramp's entry for the pixel's brightness. The dither depends on the pixel's position alone.
  virtual void ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                                bool dither) const = 0;
  // The grey that `table` (256 levels) gives for the pixel's brightness.
  virtual void ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const = 0;
  virtual void ApplySelectiveColor(const ImageTile& source, ImageTile& destination,
                                   const SelectiveColorTables& tables) const = 0;

  virtual ColorBalanceTables BuildColorBalanceTables(bool preserve_luminosity,
                                                     const ColorBalanceValues& values) const = 0;
  virtual void ApplyColorBalance(const ImageTile& source, ImageTile& destination,
                                 const ColorBalanceTables& tables) const = 0;

  // Here the hue is that of the result, and the saturation runs from 0.
  virtual ColorizeTables BuildColorizeTables(const HueShift& tint) const = 0;
  virtual void ApplyColorize(const ImageTile& source, ImageTile& destination, const ColorizeTables& tables) const = 0;

  virtual HueSaturationTables BuildHueSaturationTables(const HueShift& master, const HueRanges& ranges) const = 0;
  virtual void ApplyHueSaturation(const ImageTile& source, ImageTile& destination,
                                  const HueSaturationTables& tables) const = 0;

  // Weights that make a grey of these percentages.
  virtual MixerWeights BuildMonochromeMixer(const MixerRow& percentages) const = 0;
  // The adjustment: MixChannels() where mixing colours makes sense, else a copy.
  virtual void ApplyChannelMixer(const ImageTile& source, ImageTile& destination,
                                 const MixerWeights& weights) const = 0;
  virtual void MixChannels(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) const = 0;

  // Multiplies the X, Y and Z of each colour by the factors.
  virtual void ApplyPhotoFilter(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
                                bool preserve_luminosity) const = 0;
};

}  // namespace Tamarind
