// The pictures and documents that a command names.
#pragma once

#include <filesystem>
#include <set>
#include <vector>

#include "host/documents/document.h"

// A folder stands for the pictures in it. One without any stays in the list, and fails when it is opened. Results that
// lie beside their sources, as at the run's own `destination`, aren't exported again, and are added to `left_out`.
std::vector<std::filesystem::path> ExpandFolders(const std::vector<std::filesystem::path>& sources,
                                                 const std::filesystem::path& destination,
                                                 std::set<std::filesystem::path>& left_out);

// All source files, also those that are opened late: an earlier result mustn't replace them.
std::vector<std::filesystem::path> ListAllSources(const std::vector<std::filesystem::path>& sources);

Document OpenSource(const std::filesystem::path& source, DeepColors deep_colors);
Document OpenAnimation(const std::vector<std::filesystem::path>& sources, DeepColors deep_colors);
