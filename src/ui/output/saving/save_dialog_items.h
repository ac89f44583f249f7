#pragma once

#include <optional>
#include <vector>

#include "framework/dialogs/files/file_dialog_items.h"
#include "ui/output/saving/save_optimized_choices.h"
#include "ui/output/settings/output_settings_presets.h"

// The save dialog's types, in the order of its list.
enum SaveType : int32_t { kSaveHTMLAndImages = 0, kSaveImagesOnly = 1, kSaveHTMLOnly = 2 };
void ApplySaveType(int32_t type_index, SaveOptimizedChoices& choices);  // any other number changes nothing

// The entries of the slices popup, counted from 1, are not in the order of the choices' numbers.
uint32_t GetSlicesEntry(const SaveOptimizedChoices& choices);
void ChooseSlicesEntry(uint32_t entry, SaveOptimizedChoices& choices);  // one that isn't offered changes nothing

// The popups "Settings:" and "Slices:" of the save dialog. Output settings that are chosen here are the document's and
// the default ones at once, even if the save is then cancelled.
class SaveOptimizedItemHandler : public SCustomFileItemHandler {
 public:
  static constexpr int32_t kSettingsPopup = 3001, kSlicesPopup = 3002;

  explicit SaveOptimizedItemHandler(SaveOptimizedChoices& choices) : choices_(choices) {}  // which must outlive it

  std::vector<Item> GetItems() const override;
  void InitItems(KVXDialogRef items) override;
  void ItemCommand(KVXDialogRef items, int32_t id) override;
  void FileTypeChanged(KVXDialogRef items, int32_t type_index) override;

 private:
  void FillSettings(const SCustomFileItemAccess& access);
  void FillSlices(const SCustomFileItemAccess& access);
  void ChooseSettings(const SCustomFileItemAccess& access);

  SaveOptimizedChoices& choices_;
  std::vector<OutputSettingsPreset> presets_;  // between "Custom" and "Other..."
  std::optional<int32_t> shown_type_;
};
