#pragma once

#include <string_view>

#include "foundation/files/file_path.h"

// Folders where presets and settings live, below the editor's folder and the user's configuration. With `create` a
// missing folder is made, and a file that stands in its place raises FileNotFoundException; without it, both give the
// empty path.

// Letter case in `name` doesn't matter; the result is spelled as the disk spells it. An empty parent gives the empty
// path.
DirectoryPath FindOrCreateSubfolder(const DirectoryPath& parent, std::string_view name, bool create);

DirectoryPath GetPresetsFolder(const DirectoryPath& application_folder, bool create);
DirectoryPath GetOutputSettingsFolder(const DirectoryPath& application_folder, bool create);
DirectoryPath GetColorSwatchesFolder(const DirectoryPath& application_folder, bool create);

DirectoryPath GetUserAppDataFolder();  // the user's configuration folder; empty when there is none
DirectoryPath GetHostSettingsRoot(bool create);
