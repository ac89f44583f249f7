/*
 * Turns commands on shown palette colours into changes of locks and shifts. Each command gets the
 * control by value, edits that copy and returns it. The toggles and ShiftToColor first drop edits
 * that the base palette doesn't back, and the toggles then decide once for the whole selection
 * whether to do or undo, before they go through it colour by colour. RemoveColors differs: it
 * works out the edited palette first and uses it to trace shown colours back to the entries behind
 * them.
 */
#include "target_settings/color_tables/color_table_commands.h"

#include <algorithm>
#include <set>
#include <vector>

#include "target_settings/color_tables/apply_color_table_control.h"
#include "target_settings/color_tables/built_in_color_tables.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

using ColorSpan = std::span<const NativeQuad>;

constexpr NativeQuad WithAlpha(NativeQuad color, uint8_t alpha) { return {color.blue, color.green, color.red, alpha}; }

// A target whose alpha lies strictly between 0 and 255 is of neither kind, so HasShifts and
// RemoveShifts pass over it.
bool IsOfKind(const ShiftEntry& entry, ShiftKind kind) {
  return entry.remap_color.alpha == (kind == ShiftKind::kToTransparent ? 0 : 255);
}

// The lock goes first: it is found through the shift.
void Unshift(ColorTableControl& control, NativeQuad shown) {
  control.Unlock(shown);
  control.RemoveShiftsTo(shown);
}

// Whether the palette has the colour itself, and shows it as it is.
bool ShowsItself(const ColorTableControl& control, const ColorTable& base, NativeQuad color) {
  // Being in the palette isn't enough: with a shift from A to B, A is in the base but shows as B.
  return ContainsColor(base, color) && std::ranges::find(control.GetShiftEntries(), color, &ShiftEntry::range_start) ==
                                           control.GetShiftEntries().end();
}

// Also when several colours show as one: those that were shifted to it, and it itself.
void Shift(ColorTableControl& control, const ColorTable& base, NativeQuad shown, NativeQuad wanted) {
  // Asked before anything changes, since ReplaceRemapColor takes away the entries that make
  // `shown` a target. With A shifted to B and B in the palette too, giving B the target C has to
  // move both: A's entry becomes A to C, and B needs an entry of its own.
  const bool is_source = !control.IsRemapTarget(shown) || ShowsItself(control, base, shown);
  // Lock finds the sources through entries that still point to `shown`, so it has to run before
  // they are redirected.
  control.Lock(shown);
  control.ReplaceRemapColor(shown, wanted);
  if (!is_source) return;
  control.AddShiftEntry(shown, wanted);
  // While `shown` was a target, the first Lock reached only its sources. Now that they point to
  // `wanted`, this one locks the colour itself.
  control.Lock(shown);
}

void ShiftToWeb(ColorTableControl& control, const ColorTable& base, NativeQuad color) {
  const ColorTable web = MakeWebColorTable();
  const NativeQuad nearest = web.GetColor(FindNearestColorIndex(web, color));
  if (color == nearest) return;
  const bool is_transparent_web_color = color == WithAlpha(nearest, 0);
  if (is_transparent_web_color && control.IsRemapTarget(color)) {  // it only has to be opaque again
    control.RemoveShiftsTo(color);
    control.Lock(color);
  } else {
    Shift(control, base, color, nearest);
  }
}

// The target takes red, green and blue from the source and not from the shown colour. If (255, 0,
// 0) shows as (204, 0, 0), it becomes (255, 0, 0) with alpha 0, from which
// RestoreTransparentShifts can get back to the palette's own colour.
void MapToTransparent(ColorTableControl& control, const ColorTable& base, NativeQuad color) {
  if (color.alpha != 0) Shift(control, base, color, WithAlpha(control.GetShiftSource(color).value_or(color), 0));
}

ColorTableControl ToggleShifts(ColorTableControl control, const ColorTable& base, ColorSpan colors,
                               bool (*is_result)(NativeQuad),
                               void (*shift)(ColorTableControl&, const ColorTable&, NativeQuad)) {
  control.RestrictToColorTable(base);
  // A single colour that isn't yet the result of a shift makes the command shift instead of undo.
  // An empty selection counts as undo, but then the loop has nothing to do.
  const bool undo =
      std::ranges::all_of(colors, [&](NativeQuad color) { return is_result(color) && control.IsRemapTarget(color); });
  for (NativeQuad color : colors) undo ? Unshift(control, color) : shift(control, base, color);
  return control;
}

// The entries that the palette shows as one colour, however unlike it they look; without any, the nearest one.
std::set<int> FindEntriesBehind(NativeQuad shown, const EditedColorTable& tables) {
  std::set<int> entries;
  const int index = FindColorIndex(tables.final_table, shown);
  for (int i = 0; i < tables.generated.GetCount(); ++i)
    if (tables.index_map[size_t(i)] == index) entries.insert(i);
  if (entries.empty()) entries.insert(FindNearestColorIndex(tables.generated, shown));
  return entries;
}

}  // namespace

ColorTableControl ToggleLocks(ColorTableControl control, const ColorTable& base, ColorSpan colors) {
  control.RestrictToColorTable(base);
  // In a mixed selection everything ends up locked; for colours that already were, Lock adds
  // nothing.
  const bool undo = std::ranges::all_of(colors, [&](NativeQuad color) { return control.IsLocked(color); });
  for (NativeQuad color : colors) undo ? control.Unlock(color) : control.Lock(color);
  return control;
}

ColorTableControl ToggleWebShifts(ColorTableControl control, const ColorTable& base, ColorSpan colors) {
  return ToggleShifts(std::move(control), base, colors, IsWebSafeColor, ShiftToWeb);
}

ColorTableControl ToggleTransparentMappings(ColorTableControl control, const ColorTable& base, ColorSpan colors) {
  return ToggleShifts(
      std::move(control), base, colors, [](NativeQuad color) { return color.alpha == 0; }, MapToTransparent);
}

// With A shifted to B, giving B the colour A removes that shift. If the palette also holds B
// itself, B would go on showing, so it then gets a shift to A.
ColorTableControl ShiftToColor(ColorTableControl control, const ColorTable& base, NativeQuad shown, NativeQuad wanted) {
  control.RestrictToColorTable(base);
  const bool ends_shift = control.GetShiftSource(shown) == wanted;
  if (ends_shift) Unshift(control, shown);
  if (!ends_shift || ShowsItself(control, base, shown)) Shift(control, base, shown, wanted);
  return control;
}

bool HasShifts(const ColorTableControl& control, ShiftKind kind) {
  return std::ranges::any_of(control.GetShiftEntries(), [&](const ShiftEntry& entry) { return IsOfKind(entry, kind); });
}

ColorTableControl RemoveShifts(ColorTableControl control, ShiftKind kind) {
  // This has to be a copy, because Unshift erases from the control's own list during the loop.
  const std::vector<ShiftEntry> entries = control.GetShiftEntries();
  for (const ShiftEntry& entry : entries)
    if (IsOfKind(entry, kind)) Unshift(control, entry.remap_color);
  return control;
}

// Of a table with 256 entries the first 255 follow the new colour. Only colours are carried over:
// weights are 0 in the result, and it is neither exact nor has pinned entries.
ColorTable PrependColor(const ColorTable& table, NativeQuad color) {
  ColorTable result{color};
  for (int i = 0; i < std::min(table.GetCount(), ColorTable::kMaxCount - 1); ++i) result.Append(table.GetColor(i));
  return result;
}

CustomPalette RemoveColors(ColorTableControl control, const ColorTable& base, int web_shift_percent, ColorSpan colors) {
  // Worked out once, before the loop takes edits away, so that every colour is looked up in the
  // palette as it was shown.
  const EditedColorTable tables = ApplyColorTableControl(base, control, web_shift_percent);
  std::set<int> removed;
  for (NativeQuad color : colors) {
    removed.merge(FindEntriesBehind(color, tables));
    Unshift(control, color);
  }
  ColorTable table;
  // `removed` holds indices into `generated`, so the new table has to be built from that one and
  // not from the final table.
  for (int i = 0; i < tables.generated.GetCount(); ++i)
    if (!removed.contains(i)) table.Append(tables.generated.GetColor(i));
  if (table.IsEmpty()) table.Append(kWhiteQuad);
  // When nothing is left, the result is white, then black. When only black is left, white joins
  // it.
  if (table.GetCount() == 1) table.Append(table.GetColor(0) == kBlackQuad ? kWhiteQuad : kBlackQuad);
  return {table, control};
}
