#pragma once

#include <string>
#include <string_view>

#include "foundation/files/file_path.h"
#include "platform/files.h"

// A name that nothing in the folder has: base.extension, else base_1.extension, base_2.extension and so on, with at
// least `least_digits`. The base is made fit for a name and cut where it is too long; no extension means "tmp".
// DuplicateNameException when a thousand names are taken.
std::string MakeUniqueFileName(const DirectoryPath& folder, std::string_view base, std::string_view extension,
                               int least_digits = 1);

struct UniqueFile {
  FilePath path;
  platform::File file;  // new, empty and open for writing
};

// Creates a file of such a name, also while others do the same.
UniqueFile CreateUniqueFile(const DirectoryPath& folder, std::string_view base, std::string_view extension);

std::string MakeRandomLetters();  // four, from a to z
