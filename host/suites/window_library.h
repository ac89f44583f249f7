// The window module is loaded only for a window, so that a replay needs neither Qt nor a display.
#pragma once

#include <cstdint>
#include <filesystem>

// Loads and starts the module, which stays until the program ends. Throws a Failure whose one line says why not.
void LoadWindowModule(const std::filesystem::path& library, bool (*is_interrupted)());

// The module that lies beside the running program.
std::filesystem::path GetWindowModulePath();

// The table of one of the module's suites. Null for others, and before it is loaded.
const void* FindSuiteOfWindow(const char* name, int32_t version);
