#pragma once

#include "imaging/colors/gray_color_space.h"

// Documents whose channels are all extra channels. Their tiles have no colour planes: they look white, and adjustments
// leave them alone.
class MultichannelColorSpace : public Tamarind::GrayColorSpace {
  using ImageTile = Tamarind::ImageTile;

 public:
  static const MultichannelColorSpace* Instance();

  int GetChannelCount() const override { return 0; }
  Tamarind::ImageMode GetImageMode() const override { return Tamarind::ImageMode::kMultichannel; }

  void ExtractGray(const ImageTile& source, Tamarind::ChannelBuffer& gray) const override;

  void ApplyGradientMap(const ImageTile&, ImageTile&, const Tamarind::GradientMapRamps&, bool) const override {}
  void MixChannels(const ImageTile&, ImageTile&, const Tamarind::MixerWeights&) const override {}
};
