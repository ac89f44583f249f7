/*
 * Gives file tests a directory of their own, with helpers to fill it and to read files back.
 */
#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "foundation/files/file_path.h"

// An empty folder of its own for each test, removed afterwards.
class TestFolder : public testing::Test {
 protected:
  TestFolder() {
    std::string pattern = testing::TempDir() + "trimwell-XXXXXX";
    folder_ = MakeDirectoryPath(mkdtemp(pattern.data()));
  }
  ~TestFolder() override { std::filesystem::remove_all(folder_.GetText()); }

  FilePath Make(const std::string& name, const std::string& content) {
    // The stream is a temporary, so the file is written and closed before the path is returned.
    // Existing content is replaced.
    std::ofstream(folder_.GetText() + name) << content;
    return FilePath(folder_, name);
  }
  // A missing file reads as an empty string.
  static std::string Read(const FilePath& path) {
    std::ifstream file(path.GetText());
    return std::string(std::istreambuf_iterator<char>(file), {});
  }

  DirectoryPath folder_;
};
