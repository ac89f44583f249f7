// The two adjustments that bring colours of their own.
#pragma once

#include <vector>

#include "imaging/colors/layers/adjustment_layer.h"
#include "imaging/pixels/colors/color_space.h"
#include "imaging/pixels/gradients/gradient.h"

// Gives each pixel the colour that a gradient has at its brightness. The gradient's opacity doesn't count.
class CGradientMapAdjustmentLayer final : public Tamarind::AdjustmentLayer {
 public:
  CGradientMapAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CGradientMapAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kGradientMap; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

 private:
  void WriteData(SWriteStream& stream) const override;

  bool reverse_;
  bool dither_;
  Tamarind::Gradient gradient_;
  std::vector<std::shared_ptr<const Tamarind::GradientRamp>> ramps_;  // one for each channel
};

namespace Tamarind {

// Tints the picture as coloured glass before the lens would. It reads three versions of its record and writes the last.
class PhotoFilterAdjustmentLayer final : public AdjustmentLayer {
 public:
  explicit PhotoFilterAdjustmentLayer(const LayerBasics& basics) : AdjustmentLayer(basics) {}  // half dense, reddish
  PhotoFilterAdjustmentLayer(const LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<PhotoFilterAdjustmentLayer>(*this); }
  AdjustmentKind GetAdjustmentKind() const override { return AdjustmentKind::kPhotoFilter; }
  void ApplyToTile(const ImageTile& source, ImageTile& destination) const override;

  XYZFactors GetDensityColor() const;  // the colour, thinned towards clear glass

 private:
  void WriteData(SWriteStream& stream) const override;

  XYZFactors color_{65535, 25976, 5714};
  int32_t density_ = 50;  // percent
  bool preserve_luminosity_ = false;
};

}  // namespace Tamarind
