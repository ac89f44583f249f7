/*
 * Walks down from the user's application data to the settings folder, one level at a time, and
 * names the preferences file.
 */
#include "framework/core/settings_folder.h"

#include "foundation/files/app_folders.h"

DirectoryPath GetSettingsFolder(bool create) {
  DirectoryPath folder = GetUserAppDataFolder();
  for (const char* name : {"Orvane", "Trimwell XJ", "10.0"}) folder = FindOrCreateSubfolder(folder, name, create);
  return folder;
}

FilePath GetPreferencesFile() {
  const DirectoryPath folder = GetSettingsFolder(true);
  // Without a folder the caller gets an empty path, not a bare file name.
  return folder.IsEmpty() ? FilePath() : FilePath(folder, "Orvane Trimwell 10.0 Prefs");
}
