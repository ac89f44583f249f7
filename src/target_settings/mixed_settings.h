#pragma once

#include <algorithm>
#include <functional>
#include <map>
#include <type_traits>

#include "target_settings/slice_id.h"
#include "target_settings/target_settings.h"

// The settings of all selected targets, edited as one: a change goes to each of them, and a setting on which they
// disagree is "mixed". What a panel shows of one that isn't stands in the first entry. There is always an entry.
//
//   mixed.Set(&TargetSettings::num_colors, 64);
//   if (!mixed.IsMixed(&TargetSettings::interlaced)) Show(mixed.GetFirst().interlaced);
class CMixedOptimizationSettings {
 public:
  using Entries = std::map<SliceGroupID, TargetSettings>;

  explicit CMixedOptimizationSettings(Entries entries);                 // none fails an assertion
  explicit CMixedOptimizationSettings(const TargetSettings& settings);  // of the default group

  const Entries& GetEntries() const { return entries_; }
  const TargetSettings& GetFirst() const { return entries_.begin()->second; }
  const NanoTrellis::UnicodeString& GetFirstNamedPalette() const { return GetFirst().named_palette; }
  const ZonedSettings& GetFirstZonedSettings() const { return GetFirst().zones; }
  int GetColorLimit() const;  // the largest of all

  // Any field, as it is given.
  template <class Field>
  void Set(Field TargetSettingsFields::*field, const std::type_identity_t<Field>& value) {
    for (auto& [key, settings] : entries_) settings.*field = value;
  }

  // These change more than one field, or not always the same: use them in place of Set().
  void SetAll(const TargetSettings& settings);
  void SetFileFormat(FileFormat format);  // converts those of another format
  void SetTransparency(bool on);
  void EditPalettes();
  void SetReduction(ReductionAlgorithm algorithm);  // kCustom: the palette as it is, for other pictures, too
  void SetColorCount(int32_t count);                // holds also when the palette is no longer kCustom
  void SetQuality(int32_t value);                   // of a JPEG, else the lossiness
  void SetZonedSettings(Zone zone, const ZonedInfo& info);

  // `get` is a field, or a function of the settings.
  bool IsMixed(const auto& get) const {
    return std::ranges::any_of(
        entries_, [&](const auto& entry) { return std::invoke(get, entry.second) != std::invoke(get, GetFirst()); });
  }
  bool IsMixed() const;  // in anything that their format uses, palettes too
  bool IsMixedQuality() const;
  bool IsMixedTransparencyDither() const;  // formats without it have none

  // The same groups, with settings that are equal for their formats.
  friend bool operator==(const CMixedOptimizationSettings& a, const CMixedOptimizationSettings& b);

 private:
  Entries entries_;
};
