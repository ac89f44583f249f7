#include "target_settings/last_used_settings.h"

#include <utility>

#include "target_settings/settings_comparison.h"

namespace {

LastUsedSettings& GetLastUsed() {
  static LastUsedSettings last_used;
  return last_used;
}

void Remember(const TargetSettings& settings, LastUsedSettings& last_used) {
  TargetSettings stored = settings;
  if (stored.file_format == FileFormat::kNone) return;
  if (GetFormatCapabilities(stored.file_format).indexed && stored.reduction_algorithm == ReductionAlgorithm::kCustom)
    return;
  stored.zones = {};
  stored.color_table_control = {};
  last_used.format = stored.file_format;
  last_used.settings[stored.file_format] = stored;
}

}  // namespace

TargetSettings GetLastUsedTargetSettings(FileFormat format) {
  const auto& settings = GetLastUsed().settings;
  auto found = settings.find(format);
  return found != settings.end() ? found->second : MakeDefaultSettings(format);
}

TargetSettings GetLastUsedTargetSettings() { return GetLastUsedTargetSettings(GetLastUsed().format); }

FileFormat GetLastFileFormat() { return GetLastUsed().format; }
void SetLastFileFormat(FileFormat format) { GetLastUsed().format = format; }

bool HasLastUsedSettings() { return !GetLastUsed().settings.empty(); }
void ForgetLastUsedSettings() { GetLastUsed() = {}; }

void StoreLastUsedTargetSettings(const TargetSettings& settings) { Remember(settings, GetLastUsed()); }

StFreshLastUsedSettings::StFreshLastUsedSettings() : before_(std::exchange(GetLastUsed(), {})) {}

StFreshLastUsedSettings::~StFreshLastUsedSettings() {
  if (GetLastUsed().settings.empty()) GetLastUsed().format = before_.format;
  GetLastUsed().settings.merge(before_.settings);
}

StRevocableLastUsedSettings::StRevocableLastUsedSettings() : before_(GetLastUsed()) {}

void StRevocableLastUsedSettings::GiveUp(std::initializer_list<TargetSettings> only_seen) {
  only_seen_.emplace();
  for (const TargetSettings& settings : only_seen) Remember(settings, *only_seen_);
}

StRevocableLastUsedSettings::~StRevocableLastUsedSettings() {
  if (!only_seen_) return;
  LastUsedSettings& now = GetLastUsed();
  std::erase_if(now.settings, [this](const auto& entry) {
    const auto seen = only_seen_->settings.find(entry.first);
    return seen != only_seen_->settings.end() && seen->second == entry.second;
  });
  const bool is_first_choice = before_.settings.empty() && !now.settings.empty();
  if (!is_first_choice) now.format = before_.format;
  now.settings.merge(before_.settings);
}

void ConvertTargetSettingsToFormat(TargetSettings& settings, FileFormat format) {
  const TargetSettings before = settings;
  settings = GetLastUsedTargetSettings(format);
  if (before.file_format == FileFormat::kNone || format == FileFormat::kNone) return;

  settings.matte_color = before.matte_color;
  settings.no_matte_color = before.no_matte_color;
  settings.zones = before.zones;
  const FormatCapabilities& used = GetFormatCapabilities(before.file_format);
  const FormatCapabilities& uses = GetFormatCapabilities(format);
  if (used.transparency && uses.transparency) settings.SetTransparency(before.transparency);
  if (used.indexed && uses.indexed) {
    settings.auto_reduce = before.auto_reduce;
    settings.web_shift_percent = before.web_shift_percent;
    settings.num_colors = before.num_colors;
    settings.lossy = before.lossy;
    settings.dither_algorithm = before.dither_algorithm;
    settings.dither_percent = before.dither_percent;
    settings.reduction_algorithm = before.reduction_algorithm;
    settings.named_palette = before.named_palette;
    settings.color_table = before.color_table;
    settings.color_table_control = before.color_table_control;
    settings.transparency_dither_algorithm = GetSupportedTransparencyDither(before);
    settings.transparency_dither_amount = before.transparency_dither_amount;
  }
  settings.Normalize();
}
