#pragma once

#include "imaging/pixels/colors/color_space.h"

namespace Tamarind {

// One channel, 255 being white: greyscale and duotone images, stored patterns and gradient masks. Adjustments of hue
// and saturation find nothing to change, and copy.
class GrayColorSpace : public ColorSpace {
 public:
  static const GrayColorSpace* Instance();

  int GetChannelCount() const override { return 1; }
  ImageMode GetImageMode() const override { return ImageMode::kGrayscale; }
  ColorCode GetColorCode() const override { return ColorCode::kGray; }
  PixelLayerType GetPixelLayerType() const override { return PixelLayerType::kGray; }
  uint8_t GetBackgroundValue() const override { return 0; }
  bool HasCompositeChannel() const override { return false; }

  void SetPixelColor(const Color& color, ImageTile& pixel) const override;
  void GetBlackAndWhite(ImageTile& black, ImageTile& white) const override;
  bool ColorCoversBackdrop(BlendMode, const Color&) const override { return false; }

  ChannelBitSet PrepareBlend(BlendMode) const override { return {}; }
  void BlendNonSeparable(const ImageTile&, ChannelBuffer&, ImageTile&, BlendMode) const override {}

  void ExtractGray(const ImageTile& source, ChannelBuffer& gray) const override;
  void ApplyGrayBlendRange(const ImageTile&, ChannelBuffer&, const uint8_t*, bool) const override {}

  void PackPixels(const ImageTile& source, NativeQuad* pixels, ptrdiff_t row_bytes) const override;

  void ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                        bool dither) const override;
  void ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const override;
  void ApplySelectiveColor(const ImageTile& source, ImageTile& destination,
                           const SelectiveColorTables& tables) const override;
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
