#include "ui/panels/optimize/format_memory.h"

#include "target_settings/last_used_settings.h"
#include "target_settings/optimization_settings.h"

void FormatMemory::Note(const CMixedOptimizationSettings& settings) {
  for (const auto& [group, target] : settings.GetEntries())
    of_groups_[group].insert_or_assign(target.file_format, target);
  last_.insert_or_assign(settings.GetFirst().file_format, settings.GetFirst().WithoutPaletteEdits());
}

TargetSettings FormatMemory::Find(SliceGroupID group, FileFormat format) const {
  if (const auto formats = of_groups_.find(group); formats != of_groups_.end())
    if (const auto found = formats->second.find(format); found != formats->second.end()) return found->second;
  const auto last = last_.find(format);
  return last != last_.end() ? last->second : GetLastUsedTargetSettings(format);
}

void FormatMemory::KeepOnly(const COptimizationSettings& settings) {
  std::erase_if(of_groups_, [&](const auto& entry) { return !settings.HasTargetSettings(entry.first); });
}
