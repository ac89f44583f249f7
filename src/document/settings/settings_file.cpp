#include "document/settings/settings_file.h"

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/streams/read_stream.h"

namespace {
constexpr int32_t kSettingsFileVersion = 2;
}

bool IsSettingsFile(const FilePath& file) { return file.GetExtension() == "cps"; }

void SaveSettingsFile(const FilePath& file, const TargetSettings& settings) {
  StSafeFileWriter writer(file, std::endian::big);
  writer.GetStream().WriteLong(kSettingsFileVersion);
  settings.Write(writer.GetStream());
  writer.Commit();
}

TargetSettings LoadSettingsFile(const FilePath& file) {
  const std::unique_ptr<FilePort> port = OpenPort(file, FileUse::kReading);
  SReadStream stream(*port, std::endian::big);
  if (stream.ReadLong() != kSettingsFileVersion)
    NanoTrellis::ThrowOperationFailedText(
        "$$$/SettingsManager/BadInternalVersion=The optimization settings are in an obsolete format.");
  return TargetSettings::Read(stream);
}
