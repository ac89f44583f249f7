#include "document/settings/recently_used_settings.h"

#include <algorithm>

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
  if (!properties.HasProperty(kLastFormatKey)) return std::nullopt;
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

std::vector<FileFormat> ListFormats() {
  std::vector<FileFormat> formats;
  for (const EnumCode& name : GetNames(FileFormat()).codes)
    if (CanWriteFormat(FileFormat(name.code))) formats.push_back(FileFormat(name.code));
  return formats;
}

// What the file would hold of the settings as they are now.
ValueDictionary ListSettings() {
  PropertyScope properties("RecentlyUsedSettings");
  for (FileFormat format : ListFormats())
    properties.SetData(GetKey(format), MakeBlock(GetLastUsedTargetSettings(format)));
  if (const auto format = GetLastFileFormat()) properties.SetInteger(kLastFormatKey, int32_t(*format));
  return properties.GetValues();
}

FilePath FindFile(bool create_folder) {
  const DirectoryPath folder = GetPluginSettingsFolder(create_folder);
  if (folder.IsEmpty()) return {};
  return {folder,
          NanoTrellis::LocalizeStringKey("$$$/File/RecentlyUsedSettings=Recently Used Optimizations.cps").UTF8()};
}

}  // namespace

void PersistLastUsedSettings::Load(const FilePath& file) {
  PropertyScope properties("RecentlyUsedSettings");
  properties.ResetValues(LoadProperties(file, kVersion));
  ForgetLastUsedSettings();
  for (FileFormat format : ListFormats())
    if (properties.HasProperty(GetKey(format))) StoreLastUsedTargetSettings(ReadSettings(properties, format));
  SetLastFileFormat(ReadLastFormat(properties));
  loaded_ = ListSettings();
}

bool PersistLastUsedSettings::HasChanged() const { return ListSettings() != loaded_; }

void PersistLastUsedSettings::Save(const FilePath& file) {
  if (!file.IsEmpty()) WriteChangedProperties(loaded_, ListSettings(), file, kVersion);
}

StLastUsedSettings::StLastUsedSettings() { settings_.Load(FindFile(false)); }

StLastUsedSettings::~StLastUsedSettings() { ForgetLastUsedSettings(); }

void StLastUsedSettings::Save() {
  if (settings_.HasChanged()) settings_.Save(FindFile(true));
}
