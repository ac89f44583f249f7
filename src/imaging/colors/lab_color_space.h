/*
 * Gives layers and blending one interface to pixels made of lightness and two colour axes. Several
 * adjustments come in two steps: a Build method turns settings into tables or weights, and the
 * matching Apply method uses them on a tile, so the costly part need not be repeated for each
 * tile. The others take their tables, ramps or factors ready-made. Callers share the object from
 * Instance(), and the methods are const, so results go into the tiles and buffers passed in.
 */
#pragma once

#include "imaging/pixels/colors/color_space.h"

namespace Tamarind {

// Lightness, 255 being 100, and the two axes of colour, a and b, which are neutral at 128. Blend modes that darken or
// lighten change L alone; hue and saturation are the direction and the length of (a, b).
class LabColorSpace : public ColorSpace {
 public:
  static const LabColorSpace* Instance();

  int GetChannelCount() const override { return 3; }
  ImageMode GetImageMode() const override { return ImageMode::kLab; }
  ColorCode GetColorCode() const override { return ColorCode::kLab; }
  PixelLayerType GetPixelLayerType() const override { return PixelLayerType::kLab; }
  // The method takes no channel, so L gets 128 as well, which is a medium lightness and not black
  // or white.
  uint8_t GetBackgroundValue() const override { return kNeutral; }
  MatteKind GetChannelMatte(int channel, MatteKind wanted) const override;
  bool HasCompositeChannel() const override { return false; }

  void SetPixelColor(const Color& color, ImageTile& pixel) const override;
  void GetBlackAndWhite(ImageTile& black, ImageTile& white) const override;
  // The answer is the same for each mode and colour, so the backdrop always counts as still
  // needed.
  bool ColorCoversBackdrop(BlendMode, const Color&) const override { return false; }

  // Planes in the result are left out of the plane-by-plane blend; an empty set leaves none out.
  ChannelBitSet PrepareBlend(BlendMode mode) const override;
  void BlendNonSeparable(const ImageTile& source, ChannelBuffer& mask, ImageTile& destination,
                         BlendMode mode) const override;

  void ExtractGray(const ImageTile& source, ChannelBuffer& gray) const override;
  // The buffer stays as it came, so a grey blend range has no effect in Lab.
  void ApplyGrayBlendRange(const ImageTile&, ChannelBuffer&, const uint8_t*, bool) const override {}

  void ApplyGradientMap(const ImageTile& source, ImageTile& destination, const GradientMapRamps& ramps,
                        bool dither) const override;
  void ApplyThreshold(const ImageTile& source, ImageTile& destination, const uint8_t* table) const override;
  void ApplySelectiveColor(const ImageTile& source, ImageTile& destination,
                           const SelectiveColorTables& tables) const override;
  // The brightness flag is used here and not passed to ApplyColorBalance(), so a change of it
  // needs new tables.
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

  static constexpr uint8_t kNeutral = 128;
};

}  // namespace Tamarind
