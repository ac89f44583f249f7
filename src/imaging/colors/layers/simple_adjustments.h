// The adjustments that need one table for all channels, or none.
#pragma once

#include "imaging/colors/layers/adjustment_layer.h"
#include "imaging/pixels/adjustments/tone_tables.h"

class CInvertAdjustmentLayer final : public Tamarind::AdjustmentLayer {
 public:
  explicit CInvertAdjustmentLayer(const Tamarind::LayerBasics& basics) : AdjustmentLayer(basics) {}

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CInvertAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kInvert; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;
};

class C1dLutAdjustmentLayer : public Tamarind::AdjustmentLayer {
 protected:
  using AdjustmentLayer::AdjustmentLayer;

  ByteTable table_ = IdentityTable;
};

class CBrightnessContrastAdjustmentLayer final : public C1dLutAdjustmentLayer {
 public:
  CBrightnessContrastAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CBrightnessContrastAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kBrightnessContrast; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

 private:
  void WriteData(SWriteStream& stream) const override;

  int16_t brightness_;
  int16_t contrast_;
  int16_t midpoint_;
  bool first_plane_only_;
};

// White from a level of brightness on, black below it.
class CThresholdAdjustmentLayer final : public C1dLutAdjustmentLayer {
 public:
  CThresholdAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CThresholdAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kThreshold; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

 private:
  void WriteData(SWriteStream& stream) const override;

  int16_t level_;
};

// Leaves each channel a few levels, at least two.
class CPosterizeAdjustmentLayer final : public C1dLutAdjustmentLayer {
 public:
  CPosterizeAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CPosterizeAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kPosterize; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

 private:
  void WriteData(SWriteStream& stream) const override;

  int16_t levels_;
};
