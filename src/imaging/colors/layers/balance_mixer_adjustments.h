// The two adjustments that move colour between channels.
#pragma once

#include "imaging/colors/layers/adjustment_layer.h"
#include "imaging/pixels/adjustments/adjustment_tables.h"

// Shifts each channel in the shadows, the midtones and the highlights.
class CColorBalanceAdjustmentLayer final : public Tamarind::AdjustmentLayer {
 public:
  CColorBalanceAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CColorBalanceAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kColorBalance; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

 private:
  void WriteData(SWriteStream& stream) const override;

  Tamarind::ColorBalanceValues values_;
  bool preserve_luminosity_;
  Tamarind::ColorBalanceTables tables_;
};

// Makes each channel a weighted sum of all, or all of them one grey.
class CChannelMixerAdjustmentLayer final : public Tamarind::AdjustmentLayer {
 public:
  CChannelMixerAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CChannelMixerAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kChannelMixer; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

 private:
  void WriteData(SWriteStream& stream) const override;

  std::array<Tamarind::MixerRow, 4> rows_;  // in percent
  bool monochrome_;                         // only the first row counts
  Tamarind::MixerWeights weights_;
};
