#pragma once

#include <filesystem>

#include "api/entry_point.h"

// Loads the plug-in, which stays loaded until the program ends. Throws a Failure.
VDEntryPoint LoadPlugin(const std::filesystem::path& library);

// The plug-in that lies beside the running program.
std::filesystem::path GetPluginPath();
