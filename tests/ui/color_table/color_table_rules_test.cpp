/*
 * Checks two rules of the color table page: which commands its state enables, and what the tip for
 * a color says. Both use MakeEdited, a palette in which one color was shifted, one was made
 * transparent and one entry is empty.
 */
#include "ui/color_table/color_table_rules.h"

#include <gtest/gtest.h>

#include "target_settings/color_tables/built_in_color_tables.h"

namespace {

// The order is blue, green, red, alpha: kRust reads R=200 G=48 B=16 in a tip, and kWebRust is
// #CC3300.
constexpr NativeQuad kRust = {16, 48, 200, 255}, kWebRust = {0, 51, 204, 255}, kSky = {240, 144, 96, 255},
                     kClearSky = {240, 144, 96, 0}, kHole = {};

ShownPalette MakeEdited() {
  ShownPalette palette{{kWebRust, kClearSky, kHole}, {}};
  // The table holds the new color and the control maps the original to it. Locking goes by the
  // original, too.
  palette.control.AddShiftEntry(kRust, kWebRust);
  palette.control.AddShiftEntry(kSky, kClearSky);
  palette.control.Lock(kRust);
  return palette;
}

TEST(ColorTableRules, WhichCommandsAreEnabled) {
  using enum ColorCommand;
  using Commands = std::vector<ColorCommand>;
  const Commands all = {kNewColor, kDelete,     kSelectAll, kSelectWebSafe, kSelectNonWebSafe, kDeselectAll, kUnlockAll,
                        kUnmapAll, kUnshiftAll, kSortByHue, kSave};
  ShownPalette full;
  // No room is left, so kNewColor is missing from the row for this palette.
  full.table.SetCount(ColorTable::kMaxCount);
  const ShownPalette two = {MakeBlackWhiteColorTable(), {}}, plain = {{kRust, kHole}, {}};
  const std::pair<ColorPageState, Commands> kCases[] = {
      {{false, true, false, MakeEdited(), {kWebRust}}, {}},
      {{true, false, false, {}, {}}, {kSortByHue}},
      {{true, true, true, two, {two.table.GetColor(0)}}, {kSelectAll, kSelectWebSafe, kDeselectAll, kSortByHue}},
      {{true, true, false, full, {}}, {kSelectAll, kSelectWebSafe, kSortByHue, kSave}},
      {{true, true, false, plain, {kRust, kHole}}, {kNewColor, kSelectNonWebSafe, kDeselectAll, kSortByHue, kSave}},
      {{true, true, false, MakeEdited(), {kClearSky}}, all},
  };
  for (const auto& row : kCases) {
    Commands enabled = all;
    // Filtering keeps the order of the full list, so the expected lists must follow it as well.
    std::erase_if(enabled, [&](ColorCommand command) { return !IsCommandEnabled(command, row.first); });
    EXPECT_EQ(enabled, row.second) << &row - kCases;
  }
}

TEST(ColorTableRules, Tips) {
  // A tip is asked for by the shown color but gives the numbers of the original: kWebRust leads
  // back to kRust. kSky itself isn't in the table, so nothing is added to it.
  const std::pair<NativeQuad, const char*> kCases[] = {{kHole, "Transparent"},
                                                       {kSky, "R=96 G=144 B=240"},
                                                       {kWebRust, "R=200 G=48 B=16 Shifted to #CC3300"},
                                                       {kClearSky, "R=96 G=144 B=240 Remapped to Transparent"}};
  for (const auto& [color, tip] : kCases) EXPECT_EQ(MakeEdited().Describe(color).ToNativeString(), tip);
}

}  // namespace
