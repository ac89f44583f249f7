#include "document/settings/recently_used_settings.h"

#include <algorithm>
#include <memory>

#include "document/settings/plugin_folders.h"
#include "formats/format_helper.h"
#include "foundation/files/file_system.h"
#include "foundation/streams/memory_port.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "framework/core/properties/property_file.h"
#include "target_settings/last_used_settings.h"
#include "target_settings/settings_names.h"

namespace {

constexpr int32_t kVersion = 0;
constexpr const char* kLastFormatKey = "TargetSettings/LastFileFormat";
// There as long as the user has only tuned formats that were proposed to him.
constexpr const char* kNoFormatKey = "TargetSettings/NoFormatWasChosen";

Atom GetKey(FileFormat format) {
  const std::span<const EnumCode> names = GetNames(format).codes;
  return Atom(std::string("TargetSettings/") + std::ranges::find(names, int32_t(format), &EnumCode::code)->value);
}

TargetSettings ReadSettings(const PropertyScope& properties, FileFormat format) {
  try {
    const ByteArray block = properties.GetData(GetKey(format));
    SReadStream stream(block.GetBytes(), std::endian::little);
    if (TargetSettings settings = TargetSettings::Read(stream); settings.file_format == format) return settings;
  } catch (const NanoTrellis::BaseException&) {
  }
  return MakeDefaultSettings(format);
}

std::optional<FileFormat> ReadLastFormat(const PropertyScope& properties) {
  if (properties.HasProperty(kNoFormatKey) || properties.GetValues().GetCount() == 0) return std::nullopt;
  try {
    if (const auto format = FileFormat(properties.GetInteger(kLastFormatKey, 0)); CanWriteFormat(format)) return format;
  } catch (const NanoTrellis::BaseException&) {
  }
  return FileFormat::kGIF;
}

ByteArray MakeBlock(const TargetSettings& settings) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::little);
  settings.Write(stream);
  stream.Finish();
  return ByteArray(port.GetBlock()->GetBytes());
}

// Only what the file can hold counts, or every run would write it again.
bool IsOutdated(const TargetSettings& loaded) {
  const TargetSettings now = GetLastUsedTargetSettings(loaded.file_format);
  return now != loaded && now.ToDescriptor() != loaded.ToDescriptor();
}

FilePath FindFile(bool create_folder) {
  const DirectoryPath folder = GetPluginSettingsFolder(create_folder);
  if (folder.IsEmpty()) return {};
  return {folder,
          NanoTrellis::LocalizeStringKey("$$$/File/RecentlyUsedSettings=Recently Used Optimizations.cps").UTF8()};
}

}  // namespace

void PersistLastUsedSettings::LoadProperties(const FilePath& file) {
  properties_.ResetValues();
  may_save_ = false;
  std::vector<uint8_t> bytes;
  try {
    if (Exists(file)) bytes = ReadWholeFile(file);
  } catch (const NanoTrellis::BaseException&) {  // it can't be reached now: leave it alone
    return;
  }
  may_save_ = true;
  if (bytes.empty()) return;
  try {
    ReadProperties(properties_, bytes, kVersion);
  } catch (const NanoTrellis::BaseException&) {
  }
  if (properties_.GetValues().GetCount() == 0) may_save_ = SetDamagedFileAside(file);  // also one of another kind
}

void PersistLastUsedSettings::Load(const FilePath& file) {
  LoadProperties(file);
  ForgetLastUsedSettings();
  loaded_.clear();
  for (const EnumCode& name : GetNames(FileFormat()).codes) {
    const auto format = FileFormat(name.code);
    if (!CanWriteFormat(format)) continue;
    if (properties_.HasProperty(GetKey(format))) StoreLastUsedTargetSettings(ReadSettings(properties_, format));
    loaded_[format] = GetLastUsedTargetSettings(format);
  }
  loaded_format_ = ReadLastFormat(properties_);
  SetLastFileFormat(loaded_format_);
}

bool PersistLastUsedSettings::HasChanged() const {
  return GetLastFileFormat() != loaded_format_ ||
         std::ranges::any_of(loaded_, [](const auto& entry) { return IsOutdated(entry.second); });
}

void PersistLastUsedSettings::Save(const FilePath& file) {
  if (!may_save_ || file.IsEmpty()) return;
  const std::optional<FileFormat> format = GetLastFileFormat();
  properties_.SetInteger(kLastFormatKey, int32_t(format.value_or(FileFormat::kGIF)));
  format ? properties_.RemoveValue(kNoFormatKey) : properties_.SetValue(kNoFormatKey, true);
  for (const auto& [format, settings] : loaded_)
    if (IsOutdated(settings) || !properties_.HasProperty(GetKey(format)))
      properties_.SetData(GetKey(format), MakeBlock(GetLastUsedTargetSettings(format)));
  WritePropertiesToFile(properties_, file, kVersion);
}

SInitializer MakeLastUsedSettingsInitializer() {
  const auto settings = std::make_shared<PersistLastUsedSettings>();
  const auto save = [settings] {
    try {
      if (settings->HasChanged()) settings->Save(FindFile(true));
    } catch (const NanoTrellis::BaseException&) {  // an export is no failure because its settings aren't remembered
    }
  };
  return {SInitializer::kNormal, [settings] { settings->Load(FindFile(false)); }, save};
}
