#include "ui/panels/optimize/format_memory.h"

#include <algorithm>

#include "target_settings/last_used_settings.h"

void FormatMemory::Note(const CMixedOptimizationSettings& settings) {
  for (const auto& [group, target] : settings.GetEntries()) {
    std::vector<TargetSettings>& formats = of_groups_[group];
    const auto earlier = std::ranges::find(formats, target.file_format, &TargetSettings::file_format);
    if (earlier != formats.end()) formats.erase(earlier);
    formats.push_back(target);
  }
  last_.insert_or_assign(settings.GetFirst().file_format, settings.GetFirst().WithoutPaletteEdits());
}

TargetSettings FormatMemory::Find(SliceGroupID group, FileFormat format) const {
  const auto last = last_.find(format);
  TargetSettings settings = last != last_.end() ? last->second : GetLastUsedTargetSettings(format);
  if (const auto formats = of_groups_.find(group); formats != of_groups_.end())
    for (const TargetSettings& left : formats->second)
      settings = left.file_format == format ? left : ContinueWith(settings, left);
  return settings;
}

void FormatMemory::KeepOnly(const COptimizationSettings& settings) {
  std::erase_if(of_groups_, [&](const auto& entry) { return !settings.HasTargetSettings(entry.first); });
}
