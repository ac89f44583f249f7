#include "document/settings/default_output_settings.h"

#include <utility>

#include "document/settings/plugin_folders.h"
#include "foundation/files/file_system.h"
#include "foundation/streams/read_stream.h"
#include "framework/core/properties/property_file.h"
#include "webdoc/output/output_settings_io.h"

namespace {

std::string GetFileName() {
  return NanoTrellis::LocalizeStringKey("$$$/ImageDocument/Settings/DefaultFileName=Default Settings.cpos").UTF8();
}

struct Defaults {
  OutputSettings settings;
  OutputSettings loaded;
  bool are_loaded = false;  // or tried in vain: the file isn't read again
};

Defaults& GetDefaults() {
  static Defaults defaults;
  return defaults;
}

// What lies behind a page belongs to that page alone: others would publish a picture that nobody meant for them.
OutputSettings WithoutBackground(OutputSettings settings) {
  settings.background.use_image_as_background = false;
  settings.background.image_path = {};
  return settings;
}

// What the file holds by now. Without one these are the built-in ones; a damaged one is kept under another name.
OutputSettings ReadStored() {
  const DirectoryPath folder = GetPluginSettingsFolder(false);
  if (folder.IsEmpty() || !ContainsEntry(folder, GetFileName())) return {};
  const FilePath file(folder, GetFileName());
  const std::vector<uint8_t> bytes = ReadWholeFile(file);
  try {
    SReadStream stream(bytes, std::endian::big);
    return WithoutBackground(ReadOutputSettings(stream));
  } catch (const NanoTrellis::BaseException&) {
    if (!SetDamagedFileAside(file)) throw;
    return {};
  }
}

}  // namespace

const OutputSettings& GetDefaultOutputSettings() {
  Defaults& defaults = GetDefaults();
  if (std::exchange(defaults.are_loaded, true)) return defaults.settings;
  try {
    defaults.settings = defaults.loaded = ReadStored();
  } catch (const NanoTrellis::BaseException&) {  // it can't be reached now
  }
  return defaults.settings;
}

void SetDefaultOutputSettings(const OutputSettings& settings) {
  GetDefaultOutputSettings();  // so that they are loaded before they are replaced
  GetDefaults().settings = WithoutBackground(settings);
}

void SaveDefaultOutputSettings() {
  Defaults& defaults = GetDefaults();
  if (defaults.settings == defaults.loaded) return;
  const OutputSettings changed = WithChanges(ReadStored(), defaults.loaded, defaults.settings);
  WriteOutputSettingsFile(changed, {GetPluginSettingsFolder(true), GetFileName()});
  defaults.loaded = defaults.settings;
}

SInitializer MakeDefaultOutputSettingsInitializer() {
  return {SInitializer::kNormal, {}, [] { GetDefaults() = {}; }};
}
