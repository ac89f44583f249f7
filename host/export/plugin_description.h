#pragma once

#include <istream>
#include <map>
#include <string>
#include <string_view>

#include "api/host_types.h"

// What a plug-in says of itself, read from its file without running it. Damaged data throws a Failure.

// The bytes of a named section of a shared library; empty when it has no such section.
std::string ReadLibrarySection(std::istream& library, std::string_view name);

// The data of each property, by its key.
std::map<VDCode, std::string> ParsePropertyList(std::string_view list);

// The name that the plug-in exports its entry point under.
std::string ReadEntryName(std::istream& library);
