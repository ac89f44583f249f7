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
  OutputSettings stored;
  bool loaded = false;  // or tried in vain: the file isn't read again
  bool damaged = false;
  bool may_save = true;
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

std::vector<uint8_t> ReadFileBytes() {
  const DirectoryPath folder = GetPluginSettingsFolder(false);
  if (folder.IsEmpty() || !ContainsEntry(folder, GetFileName())) return {};
  return ReadWholeFile(FilePath(folder, GetFileName()));
}

void Load(Defaults& defaults) {
  std::vector<uint8_t> bytes;
  try {
    bytes = ReadFileBytes();
  } catch (const NanoTrellis::BaseException&) {  // it can't be reached now: leave it alone
    defaults.may_save = false;
  }
  if (bytes.empty()) return;
  try {
    SReadStream stream(bytes, std::endian::big);
    defaults.stored = defaults.settings = WithoutBackground(ReadOutputSettings(stream));
  } catch (const NanoTrellis::BaseException&) {
    defaults.damaged = true;
  }
}

// The next run reads them anew: its settings may lie elsewhere.
void SaveAndForget() {
  const Defaults defaults = std::exchange(GetDefaults(), {});
  if (defaults.settings == defaults.stored || !defaults.may_save) return;
  try {
    const FilePath file(GetPluginSettingsFolder(true), GetFileName());
    if (defaults.damaged && Exists(file) && !SetDamagedFileAside(file)) return;
    WriteOutputSettingsFile(defaults.settings, file);
  } catch (const NanoTrellis::BaseException&) {  // an export is no failure because its defaults aren't kept
  }
}

}  // namespace

const OutputSettings& GetDefaultOutputSettings() {
  Defaults& defaults = GetDefaults();
  if (!std::exchange(defaults.loaded, true)) Load(defaults);
  return defaults.settings;
}

void SetDefaultOutputSettings(const OutputSettings& settings) {
  GetDefaultOutputSettings();  // so that they are loaded before they are replaced
  GetDefaults().settings = WithoutBackground(settings);
}

SInitializer MakeDefaultOutputSettingsInitializer() { return {SInitializer::kNormal, {}, SaveAndForget}; }
