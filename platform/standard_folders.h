#pragma once

#include <string>

namespace platform {

// Absolute paths without a separator at the end; empty when the system has no such folder for this user.
std::string GetConfigurationFolder();  // $XDG_CONFIG_HOME or ~/.config
std::string GetTemporaryFolder();      // $TMPDIR or /tmp
std::string GetProgramFolder();        // of the running program
std::string GetProgramPath();          // the running program itself

}  // namespace platform
