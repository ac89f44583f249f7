#pragma once

#include <string_view>

#include "foundation/files/file_path.h"
#include "platform/files.h"

struct UniqueFile {
  FilePath path;
  platform::File file;  // new, empty and open for writing
};

// Creates base.extension or, where that name is taken, base_1.extension, base_2.extension and so on; a long base is
// cut. DuplicateNameException when a thousand names are taken.
UniqueFile CreateUniqueFile(const DirectoryPath& folder, std::string_view base, std::string_view extension);
