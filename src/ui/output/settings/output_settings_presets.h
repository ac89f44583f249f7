#pragma once

#include <optional>
#include <span>
#include <vector>

#include "foundation/files/file_type_filter.h"
#include "webdoc/output/output_settings.h"

// Output settings in files of their own, which the save dialog and the output settings dialog offer by name.

struct OutputSettingsPreset {
  FilePath file;
  NanoTrellis::UnicodeString name;  // for a popup
  OutputSettings settings;
};

FileTypeFilter GetOutputSettingsFileType();
OutputSettings LoadOutputSettingsFile(const FilePath& file);
void SaveOutputSettingsFile(const OutputSettings& settings, const FilePath& file);  // wholly or not at all

// The user's own, with those that the editor brings; empty when there is none and none can be made.
DirectoryPath FindOutputSettingsPresetsFolder();
// The folder's presets, by their paths. A file that can't be read is left out.
std::vector<OutputSettingsPreset> ScanOutputSettingsPresets(
    const DirectoryPath& folder = FindOutputSettingsPresetsFolder());

// The index of a preset with these settings: `current` if it has them, else the first.
std::optional<size_t> MatchOutputSettingsPreset(std::span<const OutputSettingsPreset> presets,
                                                const OutputSettings& settings, std::optional<size_t> current = {});
