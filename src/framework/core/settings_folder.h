#pragma once

#include "foundation/files/file_path.h"

// The plug-in's own folder in the user's configuration, "Orvane/Trimwell XJ/10.0". Its name doesn't follow the
// language, or the settings would stay behind. With `create` a missing folder is made; without it, it gives the empty
// path. Fails when a file stands in the way.
DirectoryPath GetSettingsFolder(bool create);

// The preferences file in that folder, which is made when it is missing.
FilePath GetPreferencesFile();
