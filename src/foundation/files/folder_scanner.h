#pragma once

#include <functional>

#include "foundation/files/file_path.h"

// Calls `found` with every file of a folder and of the folders in it, sorted by name. Links are followed, but each
// folder is entered once, so that links which lead back up do no harm. What can't be read is passed over.
void ScanFolder(const DirectoryPath& folder, const std::function<void(const FilePath&)>& found);
