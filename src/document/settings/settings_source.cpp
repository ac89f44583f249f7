#include "document/settings/settings_source.h"

#include "document/host_services.h"
#include "foundation/file_exceptions.h"
#include "foundation/files/folder_scanner.h"
#include "foundation/text/native_text.h"
#include "foundation/text/string_key.h"
#include "foundation/text/text_editing.h"
#include "framework/core/texts/string_dictionary.h"
#include "platform/text/ascii.h"

using NanoTrellis::UnicodeString;

namespace {

// Letters and digits, with one "_" for whatever stands between them.
std::string MakeIdentifier(std::u16string_view name) {
  std::string identifier;
  bool after_gap = false;
  for (char16_t unit : name) {
    const bool is_kept = platform::IsASCIILetterOrDigit(unit);
    if (is_kept && after_gap && !identifier.empty()) identifier += '_';
    if (is_kept) identifier += char(unit);
    after_gap = !is_kept;
  }
  return identifier;
}

}  // namespace

CSettingsSource::CSettingsSource(const DirectoryPath& of_application, const DirectoryPath& of_user)
    : of_application_(of_application == of_user ? DirectoryPath() : of_application), of_user_(of_user) {}

UnicodeString CSettingsSource::GroupPrefix(const FilePath& file) const {
  const DirectoryPath folder = file.GetParentDirectory();
  const char* label = folder == of_user_          ? "$$$/NamedSettings/UserLabel=Preferences"
                      : folder == of_application_ ? "$$$/NamedSettings/PresetsLabel=Presets"
                                                  : nullptr;
  return label ? UnicodeString(NanoTrellis::LocalizeStringKey(label).UTF16() + u"/") : UnicodeString();
}

void CSettingsSource::Scan(const std::function<void(const FilePath&)>& found) const {
  ScanFolder(of_application_, found);
  ScanFolder(of_user_, found);
}

UnicodeString MakePresetDisplayName(const FilePath& file, std::string_view key_prefix, LanguageID language) {
  const std::u16string name = EscapeAmpersands(StripExtension(NativeToWString(file.GetName())));
  if (key_prefix.empty() || (PrimaryLanguage(language) != kArabic && PrimaryLanguage(language) != kHebrew)) return name;
  // The key has no English text: names that differ only in other characters share it, and must stay apart.
  const UnicodeString translated = GetStringDictionary().Lookup(std::string(key_prefix) + MakeIdentifier(name) + "=");
  return translated.IsEmpty() ? UnicodeString(name) : translated;
}

// The user's folder is asked for first, which creates it with copies of the application's presets. Both are one folder
// then, so that presets have the same names from the first run on.
CSettingsSource FindPresetFolders(DirectoryPath (HostServices::*get_folder)(bool create) const) {
  const HostServices* services = HostServices::GetInstance();
  const auto find = [&](bool create) {
    try {
      return services ? (services->*get_folder)(create) : DirectoryPath();
    } catch (const FileException&) {  // nowhere to write
      return DirectoryPath();
    }
  };
  const DirectoryPath of_user = find(true);
  return CSettingsSource(find(false), of_user);
}
