#include "document/default_output_settings.h"

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/streams/read_stream.h"
#include "framework/core/settings_folder.h"
#include "webdoc/output/output_settings_io.h"

namespace {

std::string GetFileName() {
  return NanoTrellis::LocalizeStringKey("$$$/ImageDocument/Settings/DefaultFileName=Default Settings.cpos").UTF8();
}

struct Defaults {
  OutputSettings settings;
  bool loaded = false;  // or tried in vain: a damaged file isn't read again
  bool changed = false;
};

Defaults& GetDefaults() {
  static Defaults defaults;
  return defaults;
}

OutputSettings LoadFile() {
  const DirectoryPath folder = GetSettingsFolder(false);
  if (folder.IsEmpty() || !ContainsEntry(folder, GetFileName())) return {};
  const std::unique_ptr<FilePort> port = OpenPort(FilePath(folder, GetFileName()), FileUse::kReading);
  SReadStream stream(*port, std::endian::big);
  return ReadOutputSettings(stream);
}

void SaveIfChanged() {
  Defaults& defaults = GetDefaults();
  if (!defaults.changed) return;
  try {
    StSafeFileWriter writer(FilePath(GetSettingsFolder(true), GetFileName()), std::endian::big);
    WriteOutputSettings(defaults.settings, writer.GetStream());
    writer.Commit();
    defaults.changed = false;
  } catch (const NanoTrellis::BaseException&) {  // an export is no failure because its defaults aren't kept
  }
}

}  // namespace

const OutputSettings& GetDefaultOutputSettings() {
  Defaults& defaults = GetDefaults();
  if (!defaults.loaded) {
    defaults.loaded = true;
    try {
      defaults.settings = LoadFile();
    } catch (const NanoTrellis::BaseException&) {
    }
  }
  return defaults.settings;
}

void SetDefaultOutputSettings(const OutputSettings& settings) {
  if (settings == GetDefaultOutputSettings()) return;
  GetDefaults().settings = settings;
  GetDefaults().changed = true;
}

SInitializer MakeDefaultOutputSettingsInitializer() { return {SInitializer::kNormal, {}, SaveIfChanged}; }
