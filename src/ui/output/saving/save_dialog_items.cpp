#include "ui/output/saving/save_dialog_items.h"

#include "document/image_document.h"

using Slices = SaveOptimizedChoices::Slices;

namespace {

constexpr uint32_t kCustomEntry = 1, kFirstPresetEntry = 2;
constexpr uint32_t kAllEntry = 1, kUserEntry = 2, kSelectedEntry = 3;

uint32_t GetFirstExtraEntry(const SaveOptimizedChoices& choices) {
  return (choices.selection_available ? kSelectedEntry : kUserEntry) + 1;
}

}  // namespace

void ApplySaveType(int32_t type_index, SaveOptimizedChoices& choices) {
  if (type_index < kSaveHTMLAndImages || type_index > kSaveHTMLOnly) return;
  choices.save_html = type_index != kSaveImagesOnly;
  choices.save_images = type_index != kSaveHTMLOnly;
}

uint32_t GetSlicesEntry(const SaveOptimizedChoices& choices) {
  if (choices.which_slices == Slices::kUser) return kUserEntry;
  if (choices.which_slices == Slices::kSelected && choices.selection_available) return kSelectedEntry;
  const bool extra = choices.which_slices == Slices::kExtraEntry && choices.extra_index >= 0;
  return extra ? GetFirstExtraEntry(choices) + uint32_t(choices.extra_index) : kAllEntry;
}

void ChooseSlicesEntry(uint32_t entry, SaveOptimizedChoices& choices) {
  const uint32_t first_extra = GetFirstExtraEntry(choices);
  if (entry == 0 || entry >= first_extra + choices.extra_entries.size()) return;
  const bool extra = entry >= first_extra;
  choices.extra_index = extra ? int32_t(entry - first_extra) : -1;
  choices.which_slices = extra                 ? Slices::kExtraEntry
                         : entry == kAllEntry  ? Slices::kAll
                         : entry == kUserEntry ? Slices::kUser
                                               : Slices::kSelected;
}

std::vector<SCustomFileItemHandler::Item> SaveOptimizedItemHandler::GetItems() const {
  return {{kSettingsPopup, kKVXPopupListType, ZString::FromKey("$$$/Dialogs/14403/3003=Settings:")},
          {kSlicesPopup, kKVXPopupListType, ZString::FromKey("$$$/Dialogs/14403/3004=Slices:")}};
}

void SaveOptimizedItemHandler::InitItems(KVXDialogRef items) {
  const SCustomFileItemAccess access(items);
  FillSettings(access);
  FillSlices(access);
}

void SaveOptimizedItemHandler::FillSettings(const SCustomFileItemAccess& access) {
  presets_ = ScanOutputSettingsPresets();
  access.ResetItems(kSettingsPopup);
  access.AddItemText(kSettingsPopup, "$$$/SaveOptimized/Settings/Custom=Custom");
  for (const OutputSettingsPreset& preset : presets_) access.AddItemText(kSettingsPopup, preset.name);
  access.AddItemText(kSettingsPopup, "$$$/SaveOptimized/Settings/Other=Other...");
  if (choices_.document == nullptr) return;
  const auto match = MatchOutputSettingsPreset(presets_, choices_.document->GetOutputSettings());
  access.SetItemValue(kSettingsPopup, match ? kFirstPresetEntry + uint32_t(*match) : kCustomEntry);
}

void SaveOptimizedItemHandler::FillSlices(const SCustomFileItemAccess& access) {
  access.AddItemText(kSlicesPopup, "$$$/SaveOptimized/WhichSlices/All=All Slices");
  access.AddItemText(kSlicesPopup, "$$$/SaveOptimized/WhichSlices/AllUser=All User Slices");
  if (choices_.selection_available) {
    access.AddItemText(kSlicesPopup, "$$$/SaveOptimized/WhichSlices/Selected=Selected Slices");
  } else if (choices_.which_slices != Slices::kExtraEntry) {
    choices_.which_slices = Slices::kAll;
  }
  for (const ZString& text : choices_.extra_entries) access.AddItemText(kSlicesPopup, text);
  ChooseSlicesEntry(GetSlicesEntry(choices_), choices_);  // what is saved is what is shown, whatever was stored
  access.SetItemValue(kSlicesPopup, GetSlicesEntry(choices_));
  access.EnableItem(kSlicesPopup, choices_.slices_choice_enabled);
}

void SaveOptimizedItemHandler::ItemCommand(KVXDialogRef items, int32_t id) {
  const SCustomFileItemAccess access(items);
  if (id == kSettingsPopup) ChooseSettings(access);
  if (id != kSlicesPopup) return;
  ChooseSlicesEntry(access.GetItemValue(kSlicesPopup), choices_);
  choices_.has_chosen_slices = true;
}

void SaveOptimizedItemHandler::ChooseSettings(const SCustomFileItemAccess& access) {
  const uint32_t entry = access.GetItemValue(kSettingsPopup);
  if (entry < kFirstPresetEntry) return;
  if (entry == kFirstPresetEntry + presets_.size()) {
    if (choices_.edit_output_settings) choices_.edit_output_settings(choices_.document);
    FillSettings(access);  // a preset may have been saved, even if the dialog was cancelled
  } else if (choices_.document != nullptr) {
    const OutputSettings& settings = presets_.at(entry - kFirstPresetEntry).settings;
    choices_.document->SetOutputSettings(settings);
  }
}

// A page of a few slices shows blanks for all others. It is made only for somebody who wants that.
void SaveOptimizedItemHandler::FileTypeChanged(KVXDialogRef items, int32_t type_index) {
  choices_.has_chosen_type |= shown_type_.value_or(type_index) != type_index;
  shown_type_ = type_index;
  ApplySaveType(type_index, choices_);
  if (!choices_.save_html || choices_.asked_for_slices || choices_.has_chosen_slices) return;
  choices_.which_slices = Slices::kAll;
  SCustomFileItemAccess(items).SetItemValue(kSlicesPopup, GetSlicesEntry(choices_));
}
