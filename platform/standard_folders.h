#pragma once

#include <string>
#include <vector>

namespace platform {

// Absolute paths without a separator at the end; empty when the system has no such folder for this user.
std::string GetConfigurationFolder();  // $XDG_CONFIG_HOME or ~/.config
std::string GetDataFolder();           // $XDG_DATA_HOME or ~/.local/share
std::string GetDocumentsFolder();      // as the desktop's user-dirs.dirs names them, else the home folder
std::string GetPicturesFolder();
std::string GetTemporaryFolder();  // $TMPDIR or /tmp
std::string GetProgramFolder();    // of the running program
std::string GetProgramPath();      // the running program itself
std::string GetLibraryPath();      // the shared library, or the program, that holds this code

std::vector<std::string> GetSystemDataFolders();  // $XDG_DATA_DIRS or /usr/local/share and /usr/share

}  // namespace platform
