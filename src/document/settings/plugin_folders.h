#pragma once

#include "foundation/files/file_path.h"

// The folders that the application of this run gives the plug-in (host_services.h). Outside a run they are the empty
// path, and so is a missing one without `create`.

DirectoryPath GetPluginSettingsFolder(bool create);  // of the default output settings and the settings used last

DirectoryPath GetOptimizedSettingsFolder(bool create);
DirectoryPath GetOptimizedColorsFolder(bool create);
DirectoryPath GetSharedSettingsFolder(bool create);
DirectoryPath GetUserSettingsFolder(bool create);
DirectoryPath GetSharedColorsFolder(bool create);
DirectoryPath GetUserColorsFolder(bool create);
