#pragma once

#include <iosfwd>
#include <span>
#include <string>

#include "api/entry_point.h"

enum ExitStatus { kDone = 0, kFailed = 1, kWrongUsage = 2, kInterrupted = 130 };

// Runs the whole program: documents in, files out. Reports go to `out`, complaints to `errors`. Loads the plug-in
// beside the running program when none is given.
int RunProgram(std::span<const std::string> arguments, std::ostream& out, std::ostream& errors,
               VDEntryPoint plugin = nullptr);
