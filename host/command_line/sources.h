// The pictures and documents that a command names.
#pragma once

#include <filesystem>
#include <set>
#include <vector>

#include "host/documents/document.h"

struct SourceList {
  std::vector<std::filesystem::path> files;
  // What folders hold beside them: results that lie beside their sources, and pictures that only exist in formats that
  // we don't open.
  std::set<std::filesystem::path> results, others;
};

// A folder stands for the pictures in it. One without any stays in the list, and fails when it is opened. What lies at
// the run's own `destination` is a result, too.
SourceList ExpandFolders(const std::vector<std::filesystem::path>& sources, const std::filesystem::path& destination);

// All source files, also those that are opened late: an earlier result mustn't replace them.
std::vector<std::filesystem::path> ListAllSources(const std::vector<std::filesystem::path>& sources);

// Several pictures are the frames of an animation.
Document OpenDocument(const std::vector<std::filesystem::path>& sources, DeepColors deep_colors);
