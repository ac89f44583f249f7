#include "framework/core/texts/string_file.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "framework/core/texts/zstring.h"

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

TEST(StringFile, IsReadAgainOnlyWhenAskedTo) {
  const std::string folder = testing::TempDir(), path = folder + "/ReloadedTexts.txt";
  auto text_after = [&](const char* written, const char* name) {
    std::ofstream(path) << "$$$/Test/Reloaded=" << written;
    LoadStringDictionary(name, folder);
    return ZString::FromKey("$$$/Test/Reloaded=English").ToNativeString();
  };
  text_after("first", "ReloadedTexts.txt");
  EXPECT_EQ(text_after("second", "reinit"), "second");
  EXPECT_EQ(text_after("third", "ReloadedTexts.txt"), "second");

  std::filesystem::remove(path);
  std::filesystem::create_symlink("/proc/self/mem", path);  // a regular file whose first read fails
  EXPECT_NO_THROW(LoadStringDictionary("reinit"));
  EXPECT_EQ(ZString::FromKey("$$$/Test/Reloaded=English").ToNativeString(), "English");
  std::filesystem::remove(path);
}
