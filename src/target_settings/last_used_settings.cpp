#include "target_settings/last_used_settings.h"

#include <algorithm>
#include <map>

#include "foundation/values/value_changes.h"
#include "target_settings/settings_comparison.h"

namespace {

struct LastUsedSettings {
  std::map<FileFormat, TargetSettings> settings;
  std::optional<FileFormat> format;
};

LastUsedSettings& GetLastUsed() {
  static LastUsedSettings last_used;
  return last_used;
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

TargetSettings WithoutPicture(const TargetSettings& settings) {
  TargetSettings lasting = settings;
  if (lasting.reduction_algorithm == ReductionAlgorithm::kCustom) {
    if (lasting.before_custom == PaletteChoice())
      lasting.before_custom = GetLastUsedTargetSettings(settings.file_format).GetPaletteChoice();
    lasting.is_palette_shared = false;
  }
  lasting = lasting.WithoutPaletteEdits();
  lasting.zones = {};
  if (lasting.reduction_algorithm != ReductionAlgorithm::kFileBased) lasting.color_table = {};
  return lasting;
}

void StoreLastUsedTargetSettings(const TargetSettings& settings) {
  if (settings.file_format == FileFormat::kNone) return;
  GetLastUsed().settings[settings.file_format] = WithoutPicture(settings);
  GetLastUsed().format = settings.file_format;
}

void KeepTargetSettings(std::span<const TargetSettings> found, const TargetSettings& left) {
  const FileFormat format = left.file_format;
  if (format == FileFormat::kNone) return;
  const auto describe = [&](TargetSettings settings) {
    if (settings.file_format != format) ConvertTargetSettingsToFormat(settings, format);
    return settings.ToDescriptor();
  };
  const ValueDictionary own = describe(GetLastUsedTargetSettings(format));
  ValueDictionary kept = describe(left);
  for (const TargetSettings& target : found) {
    const TargetSettings usual = GetLastUsedTargetSettings(target.file_format);
    kept = WithChanges(own, WithChanges(own, describe(usual), describe(target)), kept);
  }
  if (kept != own) GetLastUsed().settings[format] = TargetSettings::FromDescriptor(kept);
  if (std::ranges::count(found, format, &TargetSettings::file_format) == 0) GetLastUsed().format = format;
}

void ConvertTargetSettingsToFormat(TargetSettings& settings, FileFormat format) {
  settings = ContinueWith(GetLastUsedTargetSettings(format), settings);
}

TargetSettings ContinueWith(TargetSettings next, const TargetSettings& before) {
  if (before.file_format == FileFormat::kNone || next.file_format == FileFormat::kNone) return next;

  next.matte_color = before.matte_color;
  next.no_matte_color = before.no_matte_color;
  next.zones = before.zones;
  const FormatCapabilities& used = GetFormatCapabilities(before.file_format);
  const FormatCapabilities& uses = GetFormatCapabilities(next.file_format);
  if (used.transparency && uses.transparency) next.SetTransparency(before.transparency);
  if (used.indexed && uses.indexed) {
    next.dither_algorithm = before.dither_algorithm;
    next.dither_percent = before.dither_percent;
  }
  if (HasOwnPalette(before.file_format) && HasOwnPalette(next.file_format)) {
    next.SetPaletteChoice(before.GetPaletteChoice());
    next.before_custom = before.before_custom;
    next.is_palette_shared = before.is_palette_shared;
    next.web_shift_percent = before.web_shift_percent;
    next.lossy = before.lossy;
    next.named_palette = before.named_palette;
    next.color_table = before.color_table;
    next.color_table_control = before.color_table_control;
    next.transparency_dither_algorithm = GetSupportedTransparencyDither(before);
    next.transparency_dither_amount = before.transparency_dither_amount;
  }
  next.Normalize();
  return next;
}
