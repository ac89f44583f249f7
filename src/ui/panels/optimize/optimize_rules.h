// What the optimise panel shows for the settings of the selected slices, and what its items do to them.
#pragma once

#include <optional>
#include <vector>

#include "target_settings/mixed_settings.h"

inline constexpr FileFormat kMixedFormats{-2};
inline constexpr int32_t kAutoColors = 257;  // as a number of colours: those of a given palette that the picture uses

FileFormat GetShownFormat(const CMixedOptimizationSettings& mixed);

// The items below the format's popup. Formats share places, and some share items.
std::vector<int32_t> ListFormatItems(FileFormat format);  // none for a format that can't be written
std::vector<int32_t> ListAllFormatItems();

int32_t JPEGQualityPreset(int32_t quality);  // the named level that it reaches

// A popup's value is the code of its entry; blur counts in hundredths, and a matte is as a colour popup holds it.
struct ItemValue {
  int32_t id;
  std::optional<double> value;  // none where the slices disagree
};
struct ItemUse {
  int32_t id;
  bool enabled;
};
// All but the presets, the palette and the number of colours.
std::vector<ItemValue> ListItemValues(const CMixedOptimizationSettings& mixed, bool has_profile);
std::vector<ItemUse> ListItemUses(const CMixedOptimizationSettings& mixed, bool has_profile);

struct ColorCountDisplay {
  std::optional<int32_t> count;  // or kAutoColors, whatever the maximum
  int32_t maximum;
};
ColorCountDisplay GetColorCountDisplay(const CMixedOptimizationSettings& mixed);

bool IsMixedItem(int32_t id, const CMixedOptimizationSettings& mixed);  // a field that shows no value

// Serves every item that stands for its value alone; others change nothing.
void ApplyItemValue(int32_t id, double value, CMixedOptimizationSettings& mixed);
// A given palette starts with an automatic number of colours, and a made one never has that.
void ApplyReduction(ReductionAlgorithm algorithm, CMixedOptimizationSettings& mixed);
