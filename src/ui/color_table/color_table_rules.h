#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "framework/core/texts/zstring.h"
#include "target_settings/color_tables/color_table.h"
#include "target_settings/color_tables/color_table_control.h"

// The rules of the colour table's page that need no window.

enum class ColorCommand : int32_t {
  kNewColor = 1,
  kDelete = 2,
  kSelectAll = 4,
  kSelectWebSafe = 5,
  kSelectNonWebSafe = 6,
  kDeselectAll = 7,
  kLock = 9,
  kUnlockAll = 10,
  kShift = 12,
  kUnshiftAll = 13,
  kUnsorted = 15,  // the four in the order of ColorOrder
  kSortByHue = 16,
  kSortByLuminance = 17,
  kSortByPopularity = 18,
  kLoad = 20,
  kSave = 21,
  kMap = 22,
  kUnmapAll = 23,
};

// The orders as the preference stores them.
enum class ColorOrder : int32_t { kUnsorted = 0, kHue = 1, kLuminance = 2, kPopularity = 3 };
ColorTable SortColors(ColorTable table, ColorOrder order);

// A palette as the grid shows it: with the edits that it was made with.
struct ShownPalette {
  ColorTable table;
  ColorTableControl control;

  // The palette's own transparent colour, and not one that the user has mapped to transparent.
  bool IsTransparentEntry(NativeQuad color) const { return color.alpha < 255 && !control.IsRemapTarget(color); }
  NativeQuad GetSource(NativeQuad color) const { return control.GetShiftSource(color).value_or(color); }
  int FindBySource(NativeQuad source) const;  // the first such entry, or kNoColorIndex
  ZString Describe(NativeQuad color) const;   // for a tip

  friend bool operator==(const ShownPalette&, const ShownPalette&) = default;
};

struct ColorPageState {
  bool has_target = false;  // one set of settings is selected, and the active pane stands for it
  bool indexed = false;     // its format has a palette,
  bool fixed = false;       // which nobody edits
  ShownPalette palette;
  std::vector<NativeQuad> selection;
};
bool IsCommandEnabled(ColorCommand command, const ColorPageState& state);
