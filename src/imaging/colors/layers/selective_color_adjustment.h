#pragma once

#include "imaging/colors/layers/adjustment_layer.h"
#include "imaging/pixels/adjustments/adjustment_tables.h"

// Adds or takes away the four inks, in each of nine ranges of colours.
class CSelectiveColorAdjustmentLayer final : public Tamarind::AdjustmentLayer {
 public:
  using Inks = std::array<int16_t, 4>;  // cyan, magenta, yellow and black, from -100 to 100

  CSelectiveColorAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CSelectiveColorAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override { return Tamarind::AdjustmentKind::kSelectiveColor; }
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

  const Tamarind::SelectiveColorTables& GetTables() const { return tables_; }

 private:
  void BuildTables();
  void WriteData(SWriteStream& stream) const override;

  int16_t method_;  // 0: percent of the ink that is there; else of full ink
  std::array<Inks, 9> ranges_;
  Tamarind::SelectiveColorTables tables_;
};
