#pragma once

#include <optional>
#include <vector>

#include "foundation/files/file_path.h"

struct ReplaceFileEntry {
  bool replace = true;
  FilePath path;
};

// Lists the files with a mark each. A click turns a mark; dragging on gives the rows on the way the same one. The marks
// are written back; true when the user pressed Replace.
bool DoReplaceFilesDialog(std::vector<ReplaceFileEntry>& entries);

// A ReplaceQuestion: answers the files that the user has unmarked, and nothing after Cancel or a failure, which is
// shown.
std::optional<std::vector<FilePath>> RunReplaceFilesDialog(const std::vector<FilePath>& existing);
