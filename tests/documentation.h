#pragma once

#include <fstream>
#include <iterator>
#include <string>

#include "tests/source_folder.h"

// Whether docs/library.md shows the code of an example, from its first #include on.
inline bool LibraryPageShows(const std::string& example) {
  const auto read = [](const std::string& name) {
    std::ifstream file(SourceFolder() / name);
    return std::string(std::istreambuf_iterator<char>(file), {});
  };
  const std::string code = read(example);
  const size_t start = code.find("#include");
  return start != code.npos && read("docs/library.md").find(code.substr(start)) != std::string::npos;
}
