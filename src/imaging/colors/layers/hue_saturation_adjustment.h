#pragma once

#include <optional>
#include <variant>

#include "imaging/colors/layers/adjustment_layer.h"
#include "imaging/pixels/adjustments/adjustment_tables.h"

// Shifts hue, saturation and lightness, of all colours and of six ranges of hues; or colours everything with one tint.
// A record of version 1, which counts in other units, is written back as it came and under its own key.
class CHueSaturationAdjustmentLayer final : public Tamarind::AdjustmentLayer {
 public:
  struct Settings {
    bool colorize = false;
    Tamarind::HueShift tint;  // its hue runs from 0 to 359
    Tamarind::HueShift master;
    Tamarind::HueRanges ranges;
  };

  CHueSaturationAdjustmentLayer(const Tamarind::LayerBasics& basics, SReadStream& record);

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<CHueSaturationAdjustmentLayer>(*this); }
  Tamarind::AdjustmentKind GetAdjustmentKind() const override;
  void ApplyToTile(const Tamarind::ImageTile& source, Tamarind::ImageTile& destination) const override;

  const Settings& GetHueSettings() const { return hue_settings_; }

 private:
  // The numbers of version 1, all from -100 to 100, for hue, saturation and lightness in turn.
  struct OldValues {
    std::array<int16_t, 3> tint;
    std::array<std::array<int16_t, 7>, 3> shifts;  // the master, then the ranges
  };

  void ReadVersion1(SReadStream& record);
  void ReadVersion2(SReadStream& record);
  void WriteData(SWriteStream& stream) const override;

  Settings hue_settings_;
  std::optional<OldValues> old_values_;
  std::variant<Tamarind::ColorizeTables, Tamarind::HueSaturationTables> tables_;
};
