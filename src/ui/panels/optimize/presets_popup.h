#pragma once

#include <optional>
#include <vector>

#include "framework/dialogs/item_ref.h"
#include "target_settings/mixed_settings.h"

class DialogContext;

using SettingsComparison = bool (*)(const TargetSettings& a, const TargetSettings& b);

// The first named settings that equal those of all slices.
std::optional<ZString> FindMatchingPreset(const CMixedOptimizationSettings& mixed, SettingsComparison equal);

// Lists the named settings, and shows which of them the selected slices have. Beside other panes it can also turn the
// active one to the original.
class PresetsPopup {
 public:
  explicit PresetsPopup(DialogContext& context);

  void Refresh(const CMixedOptimizationSettings& mixed);
  bool IsOriginalChosen() const { return GetChosenCode() == kOriginal; }
  void ApplyChoice(CMixedOptimizationSettings& mixed);  // to the active pane as well

 private:
  enum Code : int32_t { kOriginal = -1, kUnnamed = -2 };  // from 0 on: an index of the names

  struct Entries {
    std::vector<ZString> names;
    bool has_original = false;
    bool has_unnamed = false;

    friend bool operator==(const Entries&, const Entries&) = default;
  };

  int32_t GetChosenCode() const;
  void Fill(Entries entries);

  DialogContext& context_;
  const KVXItemRef item_;
  Entries entries_;
};
