#include "ui/color_table/color_table_rules.h"

#include <algorithm>

#include "html/text/color_text.h"
#include "target_settings/color_tables/color_table_commands.h"
#include "target_settings/color_tables/color_table_edits.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

// Web colours are known by their hexadecimal names.
ZString NameOpaqueColor(NativeQuad color) {
  color.alpha = 255;
  if (IsWebSafeColor(color))
    return ZString::FromKey("$$$/Tooltip/CLUTPalette/HexColor/VDandWF=#^1",
                            {ZString(NanoTrellis::UnicodeString(ColorToHex(color)))});
  return ZString::FromKey(
      "$$$/Tooltip/CLUTPalette/R_G_B/VDandWF=R=^1 G=^2 B=^3",
      {ZString::FromInteger(color.red), ZString::FromInteger(color.green), ZString::FromInteger(color.blue)});
}

}  // namespace

ColorTable SortColors(ColorTable table, ColorOrder order) {
  if (order == ColorOrder::kHue) SortColorTableByHue(table);
  if (order == ColorOrder::kLuminance) SortColorTableByLuminance(table);
  if (order == ColorOrder::kPopularity) SortColorTableByPopularity(table);
  return table;
}

int ShownPalette::FindBySource(NativeQuad source) const {
  for (int index = 0; index < table.GetCount(); ++index)
    if (GetSource(table.GetColor(index)) == source) return index;
  return kNoColorIndex;
}

ZString ShownPalette::Describe(NativeQuad color) const {
  const bool is_opaque = color.alpha == 255;
  const ZString name =
      is_opaque ? NameOpaqueColor(color) : ZString::FromKey("$$$/Tooltip/CLUTPalette/Transparent/VDandWF=Transparent");
  const std::optional<NativeQuad> source = control.GetShiftSource(color);
  if (!source) return name;
  const ZString verb = ZString::FromKey(is_opaque ? "$$$/Tooltip/CLUTPalette/Shifted/VDandWF=Shifted"
                                                  : "$$$/Tooltip/CLUTPalette/Remapped/VDandWF=Remapped");
  return ZString::FromKey("$$$/Tooltip/CLUTPalette/xToy/VDandWF=^1 ^3 to ^2", {NameOpaqueColor(*source), name, verb});
}

bool IsCommandEnabled(ColorCommand command, const ColorPageState& state) {
  if (!state.has_target) return false;
  const ShownPalette& palette = state.palette;
  const std::span<const NativeQuad> colors = palette.table.GetColors();
  const bool has_colors = state.indexed && !colors.empty();
  const bool is_editable = has_colors && !state.fixed;
  switch (command) {
    using enum ColorCommand;
    case kNewColor:
      return is_editable && colors.size() < ColorTable::kMaxCount;
    case kDelete:
    case kLock:
    case kMap:
    case kShift:
      return is_editable && !state.selection.empty() &&
             std::ranges::none_of(state.selection, [&](NativeQuad color) { return palette.IsTransparentEntry(color); });
    case kSelectAll:
      return has_colors && state.selection.size() < colors.size();
    case kSelectWebSafe:
      return has_colors && std::ranges::any_of(colors, IsWebSafeColor);
    case kSelectNonWebSafe:
      return has_colors && !std::ranges::all_of(colors, IsWebSafeColor);
    case kDeselectAll:
      return has_colors && !state.selection.empty();
    case kUnlockAll:
      return is_editable && !palette.control.GetLockedColors().empty();
    case kUnmapAll:
      return is_editable && HasShifts(palette.control, ShiftKind::kToTransparent);
    case kUnshiftAll:
      return is_editable && HasShifts(palette.control, ShiftKind::kToColor);
    case kUnsorted:
    case kSortByHue:
    case kSortByLuminance:
    case kSortByPopularity:
      return true;
    case kLoad:
    case kSave:
      return state.indexed && !state.fixed;
  }
  return false;
}
