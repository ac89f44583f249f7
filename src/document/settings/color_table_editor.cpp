#include "document/settings/color_table_editor.h"

#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "target_settings/color_tables/apply_color_table_control.h"
#include "target_settings/color_tables/color_table_commands.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

bool IsCustom(const TargetSettings& settings) { return settings.reduction_algorithm == ReductionAlgorithm::kCustom; }

void SetCustomPalette(CMixedOptimizationSettings& selection, const CustomPalette& palette) {
  selection.EditPalettes();
  selection.Set(&TargetSettings::color_table, palette.table);
  selection.Set(&TargetSettings::color_table_control, palette.control);
  selection.Set(&TargetSettings::num_colors, palette.table.GetCount());
  selection.Set(&TargetSettings::auto_reduce, false);  // left over from a given palette, it would drop colours
}

// What a new colour takes the place of: the colour most like it that isn't locked. Without any, nothing.
std::optional<NativeQuad> FindReplaceableColor(const ColorTable& shown, const ColorTableControl& control,
                                               NativeQuad color) {
  if (ContainsColor(shown, color)) return color;
  std::vector<NativeQuad> colors(shown.GetColors().begin(), shown.GetColors().end());
  std::erase_if(colors, [&](NativeQuad taken) { return control.IsLocked(taken); });
  if (colors.empty()) return std::nullopt;
  return colors[size_t(FindNearestColorIndex(colors, color))];
}

}  // namespace

ColorTableControl ColorTableEditor::GetCurrentColorTableControl() const {
  return document_.GetFirstSelectedSettings().color_table_control;
}

ColorTable ColorTableEditor::GetBaseColorTable() const {
  return document_.GetOptimizationManager().GetGeneratedColorTable(
      document_.GetOptimizationSettings(), GetSelection().GetEntries().begin()->first, &progress_);
}

void ColorTableEditor::ApplyColorTableControl(const ColorTableControl& control) {
  CMixedOptimizationSettings selection = GetSelection();
  selection.Set(&TargetSettings::color_table_control, control);
  Apply(selection);
}

void ColorTableEditor::AddColors(Colors colors, const ColorTable& shown, bool make_custom) {
  CMixedOptimizationSettings selection = GetSelection();
  if (!make_custom && !IsCustom(selection.GetFirst())) {
    if (shown.IsEmpty()) return;
    for (size_t i = 0; i < colors.size(); ++i) {
      const auto replaced = FindReplaceableColor(shown, GetCurrentColorTableControl(), colors[i]);
      if (!replaced) return AddColors(colors.subspan(i), shown, true);  // all are locked
      ReplaceColor(*replaced, colors[i]);
    }
    return;
  }
  // A custom palette may show fewer colours than it has: those stay, and no others come along.
  CustomPalette palette{GetBaseColorTable(), selection.GetFirst().color_table_control};
  for (NativeQuad color : colors) {
    palette.control.RemoveShiftEntry(color);  // with which it would show as another
    if (!ContainsColor(palette.table, color)) palette.table = PrependColor(palette.table, color);
    palette.control.Lock(color);
  }
  SetCustomPalette(selection, palette);
  Apply(selection);
}

void ColorTableEditor::ReplaceColor(NativeQuad shown, NativeQuad wanted) {
  ApplyColorTableControl(ShiftToColor(GetCurrentColorTableControl(), GetUnshiftedColorTable(), shown, wanted));
}

void ColorTableEditor::DeleteColors(Colors colors) {
  CMixedOptimizationSettings selection = GetSelection();
  const TargetSettings& first = selection.GetFirst();
  const CustomPalette rest =
      RemoveColors(first.color_table_control, GetBaseColorTable(), first.web_shift_percent, colors);
  SetCustomPalette(selection, rest);
  Apply(selection);
}

void ColorTableEditor::LockUnlockColors(Colors colors) {
  if (!colors.empty())
    ApplyColorTableControl(ToggleLocks(GetCurrentColorTableControl(), GetUnshiftedColorTable(), colors));
}

void ColorTableEditor::ShiftUnshiftColors(Colors colors) {
  ApplyColorTableControl(ToggleWebShifts(GetCurrentColorTableControl(), GetUnshiftedColorTable(), colors));
}

void ColorTableEditor::MapUnmapTransparent(Colors colors) {
  if (CMixedOptimizationSettings selection = GetSelection(); !selection.GetFirst().transparency) {
    selection.SetTransparency(true);  // which brings back earlier mappings
    Apply(selection);
  }
  ApplyColorTableControl(ToggleTransparentMappings(GetCurrentColorTableControl(), GetUnshiftedColorTable(), colors));
}

void ColorTableEditor::UnlockAllColors() {
  ColorTableControl control = GetCurrentColorTableControl();
  control.ClearLockedColors();
  ApplyColorTableControl(control);
}

void ColorTableEditor::UnshiftAllColors() {
  ApplyColorTableControl(RemoveShifts(GetCurrentColorTableControl(), ShiftKind::kToColor));
}

void ColorTableEditor::UnmapAllTransparent() {
  ApplyColorTableControl(RemoveShifts(GetCurrentColorTableControl(), ShiftKind::kToTransparent));
}

void ColorTableEditor::SetCustomColorTable(const ColorTable& table) {
  CMixedOptimizationSettings selection = GetSelection();
  SetCustomPalette(selection, {table, {}});
  selection.SetReduction(ReductionAlgorithm::kCustom);
  Apply(selection);
}

ColorTable ColorTableEditor::GetUnshiftedColorTable() const {
  ColorTableControl control = GetCurrentColorTableControl();
  control.ClearShiftEntries();
  return ::ApplyColorTableControl(GetBaseColorTable(), control, document_.GetFirstSelectedSettings().web_shift_percent)
      .final_table;
}

CMixedOptimizationSettings ColorTableEditor::GetSelection() const {
  return CMixedOptimizationSettings(document_.GetSelectionTargetSettings());
}

// All settings at once, so that the document also checks the channels of their zones.
void ColorTableEditor::Apply(const CMixedOptimizationSettings& selection) {
  COptimizationSettings settings = document_.GetOptimizationSettings();
  for (const auto& [group, target] : selection.GetEntries()) settings.SetTargetSettings(target, group);
  document_.SetOptimizationSettings(settings);
}
