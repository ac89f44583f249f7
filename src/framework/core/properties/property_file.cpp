#include "framework/core/properties/property_file.h"

#include <filesystem>
#include <memory>

#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/text/four_char_code.h"
#include "foundation/values/value_stream.h"
#include "framework/core/framework_host.h"
#include "framework/core/settings_folder.h"

namespace {

constexpr uint32_t kMark = FourCC("prop");
const char* const kVersionKey = "ApplicationPropertyVersionNumber";

ValueDictionary ParseProperties(std::span<const uint8_t> bytes, int32_t version) {
  SReadStream stream(bytes, std::endian::little);
  if (bytes.size() < sizeof kMark || stream.ReadULong() != kMark) return {};
  const Value properties = ReadValueFromStream(stream);
  return properties.GetDictionary().Get(kVersionKey) == Value(version) ? properties.GetDictionary() : ValueDictionary();
}

// The preferences file from a start to its end.
class Preferences {
 public:
  void Load() {
    GetGlobalProperties().ResetValues();
    may_save_ = false;
    version_ = GetTrellisHost().GetPropertiesVersion();
    try {
      path_ = GetPreferencesFile();
      const std::vector<uint8_t> bytes = Exists(path_) ? ReadWholeFile(path_) : std::vector<uint8_t>();
      may_save_ = !path_.IsEmpty();
      GetGlobalProperties().ResetValues(ParseOrSetAside(bytes));
    } catch (const NanoTrellis::BaseException&) {  // the file can't be reached now: leave it alone
    }
    loaded_ = GetGlobalProperties().GetValues();
  }

  void Save() {
    if (!may_save_ || GetGlobalProperties().GetValues() == loaded_) return;
    try {
      WritePropertiesToFile(GetGlobalProperties(), path_, version_);
    } catch (const NanoTrellis::BaseException&) {  // an export is no failure because its preferences aren't kept
    }
  }

 private:
  ValueDictionary ParseOrSetAside(std::span<const uint8_t> bytes) {
    try {
      return ParseProperties(bytes, version_);
    } catch (const NanoTrellis::BaseException&) {
      SetDamagedFileAside(path_);
      return {};
    }
  }

  FilePath path_;
  int32_t version_ = 0;
  bool may_save_ = false;
  ValueDictionary loaded_;
};

}  // namespace

void ReadPropertiesFromFile(PropertyScope& scope, const FilePath& path, int32_t version) {
  ReadProperties(scope, Exists(path) ? ReadWholeFile(path) : std::vector<uint8_t>(), version);
}

void ReadProperties(PropertyScope& scope, std::span<const uint8_t> bytes, int32_t version) {
  scope.ResetValues(ParseProperties(bytes, version));
}

void WritePropertiesToFile(PropertyScope& scope, const FilePath& path, int32_t version) {
  scope.SetValue(kVersionKey, version);
  StSafeFileWriter writer(path, std::endian::little);
  writer.GetStream().WriteLong(kMark);
  WriteValueToStream(writer.GetStream(), scope.GetValues());
  writer.Commit();
}

bool SetDamagedFileAside(const FilePath& path) {
  std::error_code failure;
  std::filesystem::rename(path.GetText(), path.GetText() + " (damaged)", failure);
  return !failure;
}

SInitializer MakePropertyInitializer() {
  const auto preferences = std::make_shared<Preferences>();
  return {SInitializer::kPreferences, [preferences] { preferences->Load(); }, [preferences] { preferences->Save(); }};
}
