#pragma once

#include "imaging/pixels/colors/rgb_color_space.h"

namespace Tamarind {

// Cyan, magenta, yellow and black, each as what its ink lets through: 255 is none. So the first three behave like red,
// green and blue, whose loops they share, and black scales their light.
class CMYKColorSpace : public RGBColorSpace {
 public:
  static const CMYKColorSpace* Instance();

  int GetChannelCount() const override { return 4; }
  ImageMode GetImageMode() const override { return ImageMode::kCMYK; }
  ColorCode GetColorCode() const override { return ColorCode::kCMYK; }
  PixelLayerType GetPixelLayerType() const override { return PixelLayerType::kCMYK; }
  uint8_t GetBackgroundValue() const override { return 255; }

  void SetPixelColor(const Color& color, ImageTile& pixel) const override;
  void GetBlackAndWhite(ImageTile& black, ImageTile& white) const override;
  ChannelBitSet PrepareBlend(BlendMode mode) const override;
  void ExtractGray(const ImageTile& source, ChannelBuffer& gray) const override;

  void ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                        bool dither) const override;
  void ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const override;
  ColorizeTables BuildColorizeTables(const HueShift& tint) const override;
  void ApplyColorize(const ImageTile& source, ImageTile& destination, const ColorizeTables& tables) const override;
  void ApplyHueSaturation(const ImageTile& source, ImageTile& destination,
                          const HueSaturationTables& tables) const override;
  MixerWeights BuildMonochromeMixer(const MixerRow& percentages) const override;
  void ApplyPhotoFilter(const ImageTile& source, ImageTile& destination, const XYZFactors& factors,
                        bool preserve_luminosity) const override;
};

// Gives the first three channels of `light` the red, green and blue that the inks let through together.
void MixInks(const ImageTile& inks, ImageTile& light);

}  // namespace Tamarind
