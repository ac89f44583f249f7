#include "ui/panels/optimize/presets_popup.h"

#include <algorithm>

#include "document/image_document.h"
#include "document/settings/settings_manager.h"
#include "framework/dialogs/popup_list.h"
#include "target_settings/settings_comparison.h"
#include "ui/context/dialog_context.h"
#include "ui/panes/multi_image_pane.h"

namespace {

const CSettingsManager& GetPresets() { return *ThrowIfNull(CSettingsManager::Instance()); }

bool HaveSamePalette(const TargetSettings& a, const TargetSettings& b) {
  return TargetSettingsEqualForFormat(a, b) && a.color_table == b.color_table;
}

// Of several that are alike but for their colours, the one that is most like the settings.
std::optional<ZString> FindPresetToShow(const CMixedOptimizationSettings& mixed) {
  for (SettingsComparison equal :
       {TargetSettingsAndTablesEqualForFormat, HaveSamePalette, TargetSettingsEqualForFormat})
    if (const auto found = FindMatchingPreset(mixed, equal)) return found;
  return std::nullopt;
}

}  // namespace

std::optional<ZString> FindMatchingPreset(const CMixedOptimizationSettings& mixed, SettingsComparison equal) {
  if (mixed.IsMixed()) return std::nullopt;
  const TargetSettings valid = mixed.GetFirst();
  for (const ZString& name : GetPresets().ListNames())
    if (equal(valid, GetPresets().GetSettings(name))) return name;
  return std::nullopt;
}

PresetsPopup::PresetsPopup(DialogContext& context) : context_(context), item_(context.Item(ItemID::kPresets)) {}

void PresetsPopup::Refresh(const CMixedOptimizationSettings& mixed) {
  const ImagePane* pane = context_.preview_area->GetActivePane();
  const bool has_original = context_.preview_area->CountPanes() > 1;
  const std::vector<ZString> names = GetPresets().ListNames();

  int32_t code = kUnnamed;
  if (has_original && pane && pane->IsShowingOriginal())
    code = kOriginal;
  else if (const auto match = FindPresetToShow(mixed))
    code = int32_t(std::ranges::find(names, *match) - names.begin());

  Fill({names, has_original, code == kUnnamed});
  SelectPopupEntry(item_, code);
  item_.SetKnown(code == kOriginal || !mixed.IsMixed());
}

void PresetsPopup::ApplyChoice(CMixedOptimizationSettings& mixed) {
  const int32_t code = GetChosenCode();
  if (code >= 0) {
    TargetSettings preset = GetPresets().GetSettings(entries_.names.at(size_t(code)));
    preset.zones.ValidateChannels(context_.GetDocument().GetDocData().GetImage());  // they were another document's
    mixed.SetAll(preset);
  }
  if (!entries_.has_original) return;  // a single pane shows what its tab says
  ImagePane& pane = *ThrowIfNull(context_.preview_area->GetActivePane());
  if (code == kOriginal) return pane.ShowOriginal();
  pane.ShowOptimized();
  context_.preview_area->SetActivePane(&pane);  // now for its result
}

int32_t PresetsPopup::GetChosenCode() const {
  return item_.IsKnown() && HasSelectedPopupEntry(item_) ? GetSelectedPopupValue(item_) : kUnnamed;
}

void PresetsPopup::Fill(Entries entries) {
  if (entries == entries_) return;
  entries_ = std::move(entries);
  ClearListEntries(item_);
  for (int32_t code = 0; const ZString& name : entries_.names) AppendPopupEntry(item_, name, code++);
  if (!entries_.names.empty() && (entries_.has_original || entries_.has_unnamed)) AppendPopupSeparator(item_);
  if (entries_.has_original)
    AppendPopupEntry(item_, "$$$/Trimwell/OptimizePanel/NamedSettings/Original=Original", kOriginal);
  if (entries_.has_unnamed)
    AppendPopupEntry(item_, "$$$/Trimwell/OptimizePanel/NamedSettings/Unnamed=[Unnamed]", kUnnamed);
}
