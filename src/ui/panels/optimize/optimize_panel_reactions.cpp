// From the items of the optimise panel to the settings of the selected slices.
#include "document/image_document.h"
#include "document/optimization_manager.h"
#include "document/settings/color_table_provider.h"
#include "formats/format_helper.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/settings_comparison.h"
#include "ui/context/dialog_context.h"
#include "ui/context/item_ids.h"
#include "ui/context/progress_line.h"
#include "ui/panels/optimize/channel_dialog.h"
#include "ui/panels/optimize/optimize_panel.h"
#include "ui/panels/optimize/zoned_captions.h"

using namespace ItemID;

// However it ends, the items show afterwards what the document holds. A field without a value is one where the user has
// taken back what was chosen for slices that differed.
void OptimizePanel::ItemChanged(int32_t id) {
  GuardProcedure([&] {
    const StChangeListening deaf(*this, false);
    CMixedOptimizationSettings mixed = GetSelection();
    if (!GetItem(id).IsKnown()) return context_.GetDocument().SetTargetSettingsMap(std::exchange(differing_, {}));
    if (IsMixedItem(id, mixed)) differing_ = mixed.GetEntries();
    ReadItem(id, mixed);
    Store(mixed);
  });
  ShowSelection();
}

void OptimizePanel::ReadItem(int32_t id, CMixedOptimizationSettings& mixed) {
  const KVXItemRef item = GetItem(id);
  if (id == kPresets) return presets_.ApplyChoice(mixed);
  if (id == kFormat) return ChooseFormat(FileFormat(GetSelectedPopupValue(item)), mixed);
  if (id == kReduction) return ChooseReduction(GetSelectedPopupValue(item), mixed);
  if (id == kColors) return ApplyItemValue(id, colors_.GetCount(), mixed);
  ApplyItemValue(id, item.IsType(kKVXPopupListType) ? GetSelectedPopupValue(item) : item.GetFloatValue(), mixed);
}

void OptimizePanel::ChooseFormat(FileFormat format, CMixedOptimizationSettings& mixed) {
  CMixedOptimizationSettings::Entries entries = mixed.GetEntries();
  for (auto& [group, settings] : entries)
    if (settings.file_format != format) settings = ContinueWith(formats_.Find(group, format), settings);
  mixed = CMixedOptimizationSettings(std::move(entries));
}

void OptimizePanel::ChooseReduction(int32_t code, CMixedOptimizationSettings& mixed) {
  const CCLUTJuggler* palettes = CCLUTJuggler::Instance();
  if (const CCLUTEntry* palette = palettes ? palettes->FindById(code) : nullptr) {
    mixed.Set(&TargetSettings::named_palette, palette->name);
    return ApplyReduction(ReductionAlgorithm::kFileBased, mixed);
  }
  const ReductionAlgorithm algorithm{code};
  if (algorithm == ReductionAlgorithm::kCustom) mixed = WithOwnPalettes(mixed.GetEntries());
  ApplyReduction(algorithm, mixed);
}

// Each as it is before the user's edits, which go on being applied to it.
CMixedOptimizationSettings OptimizePanel::WithOwnPalettes(CMixedOptimizationSettings::Entries selection) {
  CImageDocument& document = context_.GetDocument();
  StShownProgress progress(context_.GetDialog(), kGeneratingCaption);
  size_t begun = 0;
  for (auto& [group, target] : selection) {
    COptimizationSettings settings = document.GetOptimizationSettings();
    if (!IsIndexedFormatCode(target.file_format))
      settings.SetTargetSettings(MakeDefaultSettings(FileFormat::kGIF), group);
    LProgressScope share(&progress, double(++begun) / double(selection.size()));
    target.color_table = document.GetOptimizationManager().GetGeneratedColorTable(settings, group, &share);
  }
  return CMixedOptimizationSettings(std::move(selection));
}

void OptimizePanel::Store(const CMixedOptimizationSettings& mixed) {
  const CMixedOptimizationSettings before = GetSelection();
  if (mixed == before) return;
  for (const CMixedOptimizationSettings* settings : {&before, &mixed}) formats_.Note(*settings);
  context_.GetDocument().SetTargetSettingsMap(mixed.GetEntries());
}

// The copy is stored after a cancel too: that takes back what the dialog's previews did to the document.
void OptimizePanel::EditZone(Zone zone) {
  CMixedOptimizationSettings mixed = GetSelection();
  ZonedSettings zones = mixed.GetFirstZonedSettings();
  int32_t setting = GetZoneSetting(mixed.GetFirst(), zone);
  GuardProcedure([&] { RunOptimizationChannelDialog(context_, zone, zones, setting); });
  ChangeZone(zone, setting, zones[zone], mixed);
  context_.GetDocument().SetTargetSettingsMap(mixed.GetEntries());
}
