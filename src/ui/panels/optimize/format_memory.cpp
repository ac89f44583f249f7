#include "ui/panels/optimize/format_memory.h"

#include "target_settings/last_used_settings.h"
#include "target_settings/settings_comparison.h"

void FormatMemory::Note(const CMixedOptimizationSettings& settings) {
  for (const auto& [group, target] : settings.GetEntries()) {
    of_groups_[group].insert_or_assign(target.file_format, target);
    if (HasOwnPalette(target.file_format)) palettes_.insert_or_assign(group, target);
  }
  last_.insert_or_assign(settings.GetFirst().file_format, settings.GetFirst().WithoutPaletteEdits());
}

TargetSettings FormatMemory::Find(SliceGroupID group, FileFormat format) const {
  const auto formats = of_groups_.find(group);
  const auto& known = formats != of_groups_.end() && formats->second.contains(format) ? formats->second : last_;
  const auto found = known.find(format);
  const TargetSettings settings = found != known.end() ? found->second : GetLastUsedTargetSettings(format);
  const auto palette = palettes_.find(group);
  return HasOwnPalette(format) && palette != palettes_.end() ? ContinueWith(settings, palette->second) : settings;
}

void FormatMemory::KeepOnly(const COptimizationSettings& settings) {
  const auto is_gone = [&](const auto& entry) { return !settings.HasTargetSettings(entry.first); };
  std::erase_if(of_groups_, is_gone);
  std::erase_if(palettes_, is_gone);
}
