#pragma once

#include <span>

#include "foundation/files/file_path.h"

// Two warnings before a save, each of which the user can switch off for good. Cancel throws CancelException.

// Some names are cut to what old Macintosh browsers take.
void ShowLongFilenameWarning();

// When a file, or a folder on its way from the one that the user chose, has a name beyond ASCII.
void ShowNonLatinFilenameWarning(const DirectoryPath& chosen_folder, std::span<const FilePath> files);
