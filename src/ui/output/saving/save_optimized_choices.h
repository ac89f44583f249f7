#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "foundation/files/file_path.h"
#include "framework/core/texts/zstring.h"

class CImageDocument;

// What the save dialog and its extra items share. The document keeps the outcome as its SaveChoices.
struct SaveOptimizedChoices {
  // The first three are the numbers of WhichSlices, and of the preference "SaveWhichSlices".
  enum class Slices : int32_t { kAll = 0, kSelected = 1, kUser = 2, kExtraEntry = 3 };

  bool save_html = true;
  bool save_images = true;
  Slices which_slices = Slices::kAll;
  bool selection_available = true;  // "Selected Slices" is offered
  bool slices_choice_enabled = true;
  std::vector<ZString> extra_entries;  // further choices of slices, after the others
  int32_t extra_index = -1;            // among them, with kExtraEntry

  // Only what the user changes in this dialog is proposed in the next one.
  bool has_chosen_type = false;
  bool has_chosen_slices = false;
  bool asked_for_slices = false;  // before the dialog

  // For "Other..." among the output settings; answers whether the user confirmed.
  std::function<bool(CImageDocument* document)> edit_output_settings;
  CImageDocument* document = nullptr;  // whose output settings are shown and changed
};

// What was asked for before the dialog opened, in a recording or in a save that came to nothing. It goes before what
// the user chose in the last one.
struct SaveWishes {
  std::optional<int32_t> type_index;
  std::optional<SaveOptimizedChoices::Slices> slices;
  FilePath target;  // of such a save
};
