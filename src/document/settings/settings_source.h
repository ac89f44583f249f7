#pragma once

#include <functional>
#include <string_view>

#include "foundation/files/file_path.h"
#include "foundation/text/languages.h"
#include "foundation/text/unicode_string.h"

class HostServices;

// The two folders that a list of presets comes from: those of the application and the user's own. A preset is known by
// its name, and where the folders share one, the user's is qualified by the folder's label: "Preferences/Sunset".
class CSettingsSource {
 public:
  CSettingsSource(const DirectoryPath& of_application, const DirectoryPath& of_user);

  const DirectoryPath& GetUserFolder() const { return of_user_; }

  // The label of the folder that the file stands in, with the "/" behind it; empty for any other folder.
  NanoTrellis::UnicodeString GroupPrefix(const FilePath& file) const;
  // Calls `found` with every preset file, the application's first.
  void Scan(const std::function<void(const FilePath&)>& found) const;

 private:
  DirectoryPath of_application_;  // empty when there is one folder for both
  DirectoryPath of_user_;
};

// How lists show a file: without its extension, and with "&" doubled, since menus take a single one for a mark. In
// Arabic and Hebrew the name is translated, if the dictionary has its letters and digits below `key_prefix`.
NanoTrellis::UnicodeString MakePresetDisplayName(const FilePath& file, std::string_view key_prefix = {},
                                                 LanguageID language = GetSystemLanguage());

// The presets of the running application, from one of its two queries for a folder. Asking copies the application's
// files to the user's folder, so do it once a run.
CSettingsSource FindPresetFolders(DirectoryPath (HostServices::*get_folder)(bool create) const);
