/*
 * Implements the colour space interface for three planes of bytes. Fixed properties are answered
 * inline, while the pixel methods are const and get their tiles, buffers and tables from the
 * caller, so one shared object is enough. Some calls belong in pairs: PrepareBlend names the
 * channels that BlendNonSeparable then handles, and the Build methods make the tables that the
 * matching Apply methods read.
 */
#pragma once

#include "imaging/pixels/colors/color_space.h"

namespace Tamarind {

// Red, green and blue, 255 being full light: the colour space of all documents that come from the editor.
class RGBColorSpace : public ColorSpace {
 public:
  // Not null, and owned by the class: callers must not delete it. Compare spaces by this pointer.
  static const RGBColorSpace* Instance();

  // Transparency isn't counted: it is channel -1 and lives in the tile's mask, so colour planes
  // run from 0 to 2.
  int GetChannelCount() const override { return 3; }
  ImageMode GetImageMode() const override { return ImageMode::kRGB; }
  ColorCode GetColorCode() const override { return ColorCode::kRGB; }
  PixelLayerType GetPixelLayerType() const override { return PixelLayerType::kRGB; }
  // Empty places hold black, as 0 is no light in any of the three planes.
  uint8_t GetBackgroundValue() const override { return 0; }
  // Levels and curves thus have four settings here: one for the three channels together and one
  // for each.
  bool HasCompositeChannel() const override { return true; }

  void SetPixelColor(const Color& color, ImageTile& pixel) const override;
  void GetBlackAndWhite(ImageTile& black, ImageTile& white) const override;
  bool ColorCoversBackdrop(BlendMode mode, const Color& color) const override;

  ChannelBitSet PrepareBlend(BlendMode mode) const override;
  void BlendNonSeparable(const ImageTile& source, ChannelBuffer& mask, ImageTile& destination,
                         BlendMode mode) const override;

  void ExtractGray(const ImageTile& source, ChannelBuffer& gray) const override;
  void ApplyGrayBlendRange(const ImageTile& source, ChannelBuffer& mask, const uint8_t* table,
                           bool weigh_by_tile_mask) const override;

  // `row_bytes` is the distance in bytes between rows of `pixels`, not a number of pixels; the
  // tile's own row length is taken from the tile.
  void PackPixels(const ImageTile& source, NativeQuad* pixels, ptrdiff_t row_bytes) const override;
  void UnpackPixels(const NativeQuad* pixels, ptrdiff_t row_bytes, ImageTile& destination) const override;

  void ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                        bool dither) const override;
  void ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const override;
  void ApplySelectiveColor(const ImageTile& source, ImageTile& destination,
                           const SelectiveColorTables& tables) const override;
  // The result goes to ApplyColorBalance of this same space, since the tables are made for its
  // channels.
  ColorBalanceTables BuildColorBalanceTables(bool preserve_luminosity, const ColorBalanceValues& values) const override;
  void ApplyColorBalance(const ImageTile& source, ImageTile& destination,
                         const ColorBalanceTables& tables) const override;
  ColorizeTables BuildColorizeTables(const HueShift& tint) const override;
  void ApplyColorize(const ImageTile& source, ImageTile& destination, const ColorizeTables& tables) const override;
  HueSaturationTables BuildHueSaturationTables(const HueShift& master, const HueRanges& ranges) const override;
  void ApplyHueSaturation(const ImageTile& source, ImageTile& destination,
                          const HueSaturationTables& tables) const override;
  MixerWeights BuildMonochromeMixer(const MixerRow& percentages) const override;
  void ApplyChannelMixer(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) const override;
  void MixChannels(const ImageTile& source, ImageTile& destination, const MixerWeights& weights) const override;
  void ApplyPhotoFilter(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
                        bool preserve_luminosity) const override;
};

}  // namespace Tamarind
