/*
 * Saves and restores the values of a scope as a little-endian stream: a four-byte mark, then one
 * dictionary that carries its version as an ordinary entry. ParseProperties and WriteValues alone
 * know this layout, and the other functions go through them. For the preferences, the initializer
 * loads the file, keeps a snapshot, and at the end writes what differs from that snapshot into the
 * file as it is by then.
 */
#include "framework/core/properties/property_file.h"

#include <filesystem>
#include <memory>

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/text/four_char_code.h"
#include "foundation/values/value_changes.h"
#include "foundation/values/value_stream.h"
#include "framework/core/framework_host.h"
#include "framework/core/settings_folder.h"

namespace {

constexpr uint32_t kMark = FourCC("prop");
const char* const kVersionKey = "ApplicationPropertyVersionNumber";

ValueDictionary ParseProperties(std::span<const uint8_t> bytes, int32_t version) {
  SReadStream stream(bytes, std::endian::little);
  // The size is tested first, so that an empty or very short input counts as another kind of file
  // and no mark is read from it.
  if (bytes.size() < sizeof kMark || stream.ReadULong() != kMark) return {};
  const Value properties = ReadValueFromStream(stream);
  // The version entry stays among the properties, so an accepted file never gives an empty
  // dictionary. LoadProperties relies on that.
  return properties.GetDictionary().Get(kVersionKey) == Value(version) ? properties.GetDictionary() : ValueDictionary();
}

void WriteValues(ValueDictionary properties, const FilePath& path, int32_t version) {
  properties.Set(kVersionKey, version);
  StSafeFileWriter writer(path, std::endian::little);
  writer.GetStream().WriteLong(kMark);
  WriteValueToStream(writer.GetStream(), properties);
  writer.Commit();
}

std::vector<uint8_t> ReadBytes(const FilePath& path) {
  return Exists(path) ? ReadWholeFile(path) : std::vector<uint8_t>();
}

ValueDictionary LoadPreferences() {
  try {
    return LoadProperties(GetPreferencesFile(), GetTrellisHost().GetPropertiesVersion());
  } catch (const NanoTrellis::BaseException&) {  // there is no folder for them
    return {};
  }
}

void SavePreferences(const ValueDictionary& before) {
  try {
    WriteChangedProperties(before, GetGlobalProperties().GetValues(), GetPreferencesFile(),
                           GetTrellisHost().GetPropertiesVersion());
  } catch (const NanoTrellis::BaseException&) {  // an export is no failure because its preferences aren't kept
  }
}

}  // namespace

void ReadPropertiesFromFile(PropertyScope& scope, const FilePath& path, int32_t version) {
  scope.ResetValues(ParseProperties(ReadBytes(path), version));
}

void WritePropertiesToFile(const PropertyScope& scope, const FilePath& path, int32_t version) {
  WriteValues(scope.GetValues(), path, version);
}

ValueDictionary LoadProperties(const FilePath& path, int32_t version) {
  std::vector<uint8_t> bytes;
  ValueDictionary properties;
  try {
    bytes = ReadBytes(path);
    properties = ParseProperties(bytes, version);
  } catch (const NanoTrellis::BaseException&) {
  }
  // When reading itself fails, bytes is still empty and the file keeps its name. Bytes without
  // properties mean a wrong mark, another version or broken contents: a file of version 3 loaded
  // as version 4 is renamed too.
  if (!bytes.empty() && properties.GetCount() == 0) SetDamagedFileAside(path);
  return properties;
}

void WriteChangedProperties(const ValueDictionary& before, const ValueDictionary& after, const FilePath& path,
                            int32_t version) {
  if (after == before) return;
  // The file is read again here. If this run changed A from 1 to 2 and another run has stored B =
  // 5 meanwhile, the result holds both. Contents that throw in parsing do so before WriteValues
  // starts, so they aren't overwritten.
  WriteValues(WithChanges(ParseProperties(ReadBytes(path), version), before, after), path, version);
}

bool SetDamagedFileAside(const FilePath& path) {
  std::error_code failure;
  std::filesystem::rename(path.GetText(), path.GetText() + " (damaged)", failure);
  return !failure;
}

SInitializer MakePropertyInitializer(const std::function<void(PropertyScope&)>& fill_missing) {
  // Shared by both functions below: load fills it and the saving one reads it, long after this
  // function has returned.
  const auto before = std::make_shared<ValueDictionary>();
  const auto load = [before, fill_missing] {
    const ValueDictionary loaded = LoadPreferences();
    GetGlobalProperties().ResetValues(loaded);
    if (fill_missing) fill_missing(GetGlobalProperties());
    *before = GetGlobalProperties().GetValues();
    // Suppose the file holds 7 and fill_missing turns it into 3. Without the merge the snapshot
    // would say 3, nothing would seem changed, and the file would keep 7.
    before->Merge(loaded);  // a saved value that had to give way is no default, but a change
  };
  return {SInitializer::kPreferences, load, [before] { SavePreferences(*before); }};
}
