/*
 * Reads, writes, lists and compares output settings that are kept in files. A scan loads the
 * settings of each file it lists, so matching works in memory and opens no file. A missing folder
 * or an unreadable file shortens the list instead of stopping the caller.
 */
#include "ui/output/settings/output_settings_presets.h"

#include <algorithm>

#include "document/host_services.h"
#include "document/settings/presets_scanner.h"
#include "document/settings/settings_source.h"
#include "foundation/as_operation.h"
#include "foundation/file_exceptions.h"
#include "webdoc/output/output_settings_io.h"

FileTypeFilter GetOutputSettingsFileType() {
  return {"$$$/OutputSettings/FileType=Output Settings", FourCC("CpOS"), NanoTrellis::UnicodeString(u"cpos")};
}

OutputSettings LoadOutputSettingsFile(const FilePath& file) {
  OutputSettings settings;
  AsOperation("$$$/Oper/OutputSettings/Load=Could not load the output settings.",
              [&] { settings = ReadOutputSettingsFile(file); });
  return settings;
}

void SaveOutputSettingsFile(const OutputSettings& settings, const FilePath& file) {
  AsOperation("$$$/Oper/OutputSettings/Save=Could not save the output settings.",
              [&] { WriteOutputSettingsFile(settings, file); });
}

DirectoryPath FindOutputSettingsPresetsFolder() {
  try {
    const HostServices* host = HostServices::GetInstance();
    return host ? host->GetOutputSettingsFolder(true) : DirectoryPath();
  } catch (const FileException&) {  // nowhere to write
    return {};
  }
}

std::vector<OutputSettingsPreset> ScanOutputSettingsPresets(const DirectoryPath& folder) {
  PresetsFolderScanner scanner({GetOutputSettingsFileType()});
  // With no folder the scan is skipped and the list comes out empty.
  if (!folder.IsEmpty()) scanner.Scan(folder);
  std::vector<OutputSettingsPreset> presets;
  for (const FilePath& file : scanner.GetFiles()) {
    // The try stands inside the loop, so one unreadable file doesn't keep the rest from loading;
    // nothing is added for it.
    try {
      presets.push_back(
          {file, MakePresetDisplayName(file, "$$$/Presets/OptimizedOutput_Settings/"), LoadOutputSettingsFile(file)});
    } catch (const NanoTrellis::BaseException&) {
    }
  }
  return presets;
}

std::optional<size_t> MatchOutputSettingsPreset(std::span<const OutputSettingsPreset> presets,
                                                const OutputSettings& settings, std::optional<size_t> current) {
  // The index may stem from a longer list, so its range is checked first. For presets A, B, B and
  // settings B, a current index of 2 stays 2, while none gives 1.
  if (current && *current < presets.size() && presets[*current].settings == settings) return current;
  const auto found = std::ranges::find(presets, settings, &OutputSettingsPreset::settings);
  return found == presets.end() ? std::nullopt : std::optional(size_t(found - presets.begin()));
}
