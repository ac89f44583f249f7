#include "target_settings/last_used_settings.h"

#include <utility>

#include "foundation/values/value_changes.h"
#include "target_settings/settings_comparison.h"

namespace {

LastUsedSettings& GetLastUsed() {
  static LastUsedSettings last_used;
  return last_used;
}

// Nothing for settings that are of use to one picture only.
std::optional<TargetSettings> WithoutPicture(TargetSettings settings) {
  if (settings.file_format == FileFormat::kNone) return std::nullopt;
  if (GetFormatCapabilities(settings.file_format).indexed &&
      settings.reduction_algorithm == ReductionAlgorithm::kCustom)
    return std::nullopt;
  settings.zones = {};
  settings.color_table_control = {};
  return settings;
}

}  // namespace

TargetSettings GetLastUsedTargetSettings(FileFormat format) {
  const auto& settings = GetLastUsed().settings;
  auto found = settings.find(format);
  return found != settings.end() ? found->second : MakeDefaultSettings(format);
}

TargetSettings GetLastUsedTargetSettings() {
  return GetLastUsedTargetSettings(GetLastUsed().format.value_or(FileFormat::kGIF));
}

std::optional<FileFormat> GetLastFileFormat() { return GetLastUsed().format; }
void SetLastFileFormat(std::optional<FileFormat> format) { GetLastUsed().format = format; }

void ForgetLastUsedSettings() { GetLastUsed() = {}; }

void StoreLastUsedTargetSettings(const TargetSettings& settings) {
  const std::optional<TargetSettings> lasting = WithoutPicture(settings);
  if (!lasting) return;
  GetLastUsed().format = lasting->file_format;
  GetLastUsed().settings[lasting->file_format] = *lasting;
}

LastUsedSettings GetLastUsedSettings() { return GetLastUsed(); }
void SetLastUsedSettings(LastUsedSettings settings) { GetLastUsed() = std::move(settings); }

// What a change of format has carried over from the document was there before the user's changes, too.
void KeepTargetChanges(TargetSettings found, TargetSettings left) {
  const FileFormat format = left.file_format;
  if (format == FileFormat::kNone) return;
  if (format != found.file_format) {
    GetLastUsed().format = format;
    ConvertTargetSettingsToFormat(found, format);
  }
  left.zones = found.zones;
  left.color_table_control = found.color_table_control;
  if (left.reduction_algorithm == ReductionAlgorithm::kCustom) {
    left.reduction_algorithm = found.reduction_algorithm;
    left.num_colors = found.num_colors;
    left.color_table = found.color_table;
  }
  const ValueDictionary own = GetLastUsedTargetSettings(format).ToDescriptor();
  const ValueDictionary changed = WithChanges(own, found.ToDescriptor(), left.ToDescriptor());
  if (changed != own) GetLastUsed().settings[format] = TargetSettings::FromDescriptor(changed);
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
