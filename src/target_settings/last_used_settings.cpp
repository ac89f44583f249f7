#include "target_settings/last_used_settings.h"

#include <map>
#include <utility>

#include "target_settings/settings_comparison.h"

namespace {

struct LastUsed {
  std::map<FileFormat, TargetSettings> settings;
  FileFormat format = FileFormat::kGIF;
};

LastUsed& GetLastUsed() {
  static LastUsed last_used;
  return last_used;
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

void StoreLastUsedTargetSettings(const TargetSettings& settings) {
  TargetSettings stored = settings;
  if (stored.file_format == FileFormat::kNone) return;
  if (GetFormatCapabilities(stored.file_format).indexed && stored.reduction_algorithm == ReductionAlgorithm::kCustom)
    return;
  stored.zones = {};
  stored.color_table_control = {};
  GetLastUsed().format = stored.file_format;
  GetLastUsed().settings[stored.file_format] = stored;
}

StFreshLastUsedSettings::StFreshLastUsedSettings()
    : settings_before_(std::exchange(GetLastUsed().settings, {})),
      format_before_(std::exchange(GetLastUsed().format, FileFormat::kGIF)) {}

StFreshLastUsedSettings::~StFreshLastUsedSettings() {
  if (GetLastUsed().settings.empty()) GetLastUsed().format = format_before_;
  GetLastUsed().settings.merge(settings_before_);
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
