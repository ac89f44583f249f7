#include "target_settings/mixed_settings.h"

#include "foundation/exceptions.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/settings_comparison.h"

CMixedOptimizationSettings::CMixedOptimizationSettings(Entries entries) : entries_(std::move(entries)) {
  NanoTrellis::Require(!entries_.empty());
}

CMixedOptimizationSettings::CMixedOptimizationSettings(const TargetSettings& settings)
    : entries_{{kDefaultSliceGroup, settings}} {}

int CMixedOptimizationSettings::GetColorLimit() const {
  int limit = 0;
  for (const auto& [key, settings] : entries_) limit = std::max(limit, settings.GetColorLimit());
  return limit;
}

void CMixedOptimizationSettings::SetAll(const TargetSettings& settings) {
  for (auto& entry : entries_) entry.second = settings;
}

void CMixedOptimizationSettings::SetFileFormat(FileFormat format) {
  for (auto& [key, settings] : entries_)
    if (settings.file_format != format) ConvertTargetSettingsToFormat(settings, format);
}

void CMixedOptimizationSettings::SetTransparency(bool on) {
  for (auto& [key, settings] : entries_) settings.SetTransparency(on);
}

void CMixedOptimizationSettings::EditPalettes() {
  for (auto& [key, settings] : entries_) settings.EditPalette();
}

void CMixedOptimizationSettings::SetReduction(ReductionAlgorithm algorithm) {
  for (auto& [key, settings] : entries_) {
    if (algorithm == ReductionAlgorithm::kCustom) {
      settings.EditPalette();
      settings.is_palette_shared = true;
    } else {
      if (settings.before_custom != PaletteChoice()) settings.num_colors = settings.before_custom.num_colors;
      settings.reduction_algorithm = algorithm;
    }
  }
}

void CMixedOptimizationSettings::SetColorCount(int32_t count) {
  for (auto& [key, settings] : entries_) {
    settings.num_colors = count;
    if (settings.before_custom != PaletteChoice()) settings.before_custom.num_colors = count;
  }
}

void CMixedOptimizationSettings::SetQuality(int32_t value) {
  for (auto& [key, settings] : entries_) GetCompression(settings) = value;
}

void CMixedOptimizationSettings::SetZonedSettings(Zone zone, const ZonedInfo& info) {
  for (auto& [key, settings] : entries_) settings.zones[zone] = info;
}

bool CMixedOptimizationSettings::IsMixed() const {
  return std::ranges::any_of(
      entries_, [&](const auto& entry) { return !TargetSettingsAndTablesEqualForFormat(GetFirst(), entry.second); });
}

bool CMixedOptimizationSettings::IsMixedQuality() const {
  return IsMixed([](const TargetSettings& settings) { return GetCompression(settings); });
}

bool CMixedOptimizationSettings::IsMixedTransparencyDither() const { return IsMixed(&GetSupportedTransparencyDither); }

bool operator==(const CMixedOptimizationSettings& a, const CMixedOptimizationSettings& b) {
  return std::ranges::equal(a.entries_, b.entries_, [](const auto& first, const auto& second) {
    return first.first == second.first && TargetSettingsAndTablesEqualForFormat(first.second, second.second);
  });
}
