#include "document/settings_source.h"

#include "foundation/files/folder_scanner.h"
#include "foundation/text/native_text.h"
#include "foundation/text/string_key.h"
#include "foundation/text/text_editing.h"

using NanoTrellis::UnicodeString;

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

UnicodeString MakePresetDisplayName(const FilePath& file) {
  return EscapeAmpersands(StripExtension(NativeToWString(file.GetName())));
}
