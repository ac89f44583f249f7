// What options do nothing for, so that a run can say so.
#pragma once

#include <set>
#include <string>

#include "host/command_line/command_line.h"

// Options that have no effect on this document, which is still as it was opened: "--styles needs --layout layers".
std::set<std::string> ListIdleOptions(const CommandLine& command, const ExportSettings& settings,
                                      const Document& document);

// "--delay" and "--layout": those that were given, and that no recording holds.
std::set<std::string> ListUnrecordedOptions(const CommandLine& command);
