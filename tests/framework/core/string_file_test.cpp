#include "framework/core/string_file.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

TEST(StringFile, IsLookedForInOrder) {
  namespace fs = std::filesystem;
  fs::path folder = fs::path(testing::TempDir()) / "string_file_test";
  fs::remove_all(folder);
  fs::create_directories(folder / "Required");
  auto find = [&] { return FindStringDictionaryFile("Texts.txt", folder); };
  EXPECT_EQ(find(), "");
  for (const char* name : {"Required/Nq12508.dat", "Required/Texts.dat", "Required/Texts.txt", "Texts.txt"}) {
    std::ofstream(folder / name) << "x";
    EXPECT_EQ(find(), folder / name);
  }
  fs::remove_all(folder);
}
