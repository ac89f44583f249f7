#pragma once

#include "imaging/core/pixels/color_space.h"

namespace Tamarind {

// One channel, 255 being white: stored patterns and gradient masks. Layers are never blended in it.
class GrayColorSpace : public ColorSpace {
 public:
  static const GrayColorSpace* Instance();

  int GetChannelCount() const override { return 1; }
  ImageMode GetImageMode() const override { return ImageMode::kGrayscale; }
  ColorCode GetColorCode() const override { return ColorCode::kGray; }
  PixelLayerType GetPixelLayerType() const override { return PixelLayerType::kGray; }
  uint8_t GetBackgroundValue() const override { return 0; }

  void SetPixelColor(const Color& color, ImageTile& pixel) const override;
  void GetBlackAndWhite(ImageTile& black, ImageTile& white) const override;
  bool ColorCoversBackdrop(BlendMode, const Color&) const override { return false; }

  ChannelBitSet PrepareBlend(BlendMode) const override { return {}; }
  void BlendNonSeparable(const ImageTile&, ChannelBuffer&, ImageTile&, BlendMode) const override {}

  void ExtractGray(const ImageTile& source, ChannelBuffer& gray) const override;
  void ApplyGrayBlendRange(const ImageTile&, ChannelBuffer&, const uint8_t*, bool) const override {}

  void PackPixels(const ImageTile& source, NativeQuad* pixels, ptrdiff_t row_bytes) const override;
  void UnpackPixels(const NativeQuad*, ptrdiff_t, ImageTile&) const override {}
};

}  // namespace Tamarind
