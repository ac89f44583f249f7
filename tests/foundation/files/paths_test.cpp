/*
 * Checks paths as text: how they are normalized and taken apart, which names are allowed, and how
 * they become file URLs and UTF-8 blocks. Apart from "/tmp" and the current directory, the paths
 * used here need not exist.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "foundation/file_exceptions.h"
#include "foundation/files/file_name_rules.h"
#include "foundation/files/file_path.h"
#include "foundation/files/file_url.h"
#include "foundation/files/path_block.h"

TEST(FilePath, Parts) {
  struct Case {
    const char *text, *file, *folder, *name, *extension;
  };
  // In the fourth case "." vanishes and ".." removes "b". Only the last part of "c.tar.GZ" is the
  // extension, in lower case. A name that merely begins with dots has none, and ".." at the root
  // stays at the root.
  const Case cases[] = {
      {"/", "/", "/", "", ""},
      {"/a/b", "/a/b", "/a/b/", "b", ""},
      {"//a///b//", "/a/b", "/a/b/", "b", ""},
      {"/a/./b/../c.tar.GZ", "/a/c.tar.GZ", "/a/c.tar.GZ/", "c.tar.GZ", "gz"},
      {"/../..", "/", "/", "", ""},
      {"/.profile", "/.profile", "/.profile/", ".profile", ""},
      {"/...", "/...", "/.../", "...", ""},
      {"/a\\b/ü😀.É", "/a\\b/ü😀.É", "/a\\b/ü😀.É/", "ü😀.É", "é"},
  };
  for (const Case& c : cases) {
    FilePath file = MakeAbsoluteFilePath(c.text);
    EXPECT_EQ(file.GetText(), c.file);
    EXPECT_EQ(MakeDirectoryPath(c.text).GetText(), c.folder);
    EXPECT_EQ(MakeDirectoryPath(c.text).GetEntryText(), c.file);
    EXPECT_EQ(file.GetName(), c.name);
    EXPECT_EQ(file.GetExtension(), c.extension);
  }
  EXPECT_TRUE(MakeFilePath("").IsEmpty());
  EXPECT_TRUE(MakeFilePath("/tmp").IsFolder());
  EXPECT_EQ(MakeAbsoluteFilePath(".hidden").GetText(), std::filesystem::current_path().string() + "/.hidden");
}

TEST(FilePath, ListsMixTheCases) {
  std::vector<FilePath> paths;
  for (const char* text : {"/a/Z", "/a/b", "/a/A"}) paths.push_back(MakeAbsoluteFilePath(text));
  // Without regard to case the order is A, b, Z. Sorted by bytes, "Z" would be in the middle.
  std::ranges::sort(paths, FilePath::LessIgnoringCase);
  EXPECT_EQ(paths.at(1).GetName(), "b");
}

TEST(FilePath, NamesStayInTheirFolder) {
  DirectoryPath folder = MakeDirectoryPath("/a");
  EXPECT_EQ(FilePath(folder, "b").GetParentDirectory(), folder);
  // The length of 2 keeps the zero byte in the last name; without it the view would end after "b".
  // The other names are empty, lead upwards or reach into a subfolder.
  for (std::string_view name :
       {std::string_view(), std::string_view(".."), std::string_view("b/c"), std::string_view("b\0", 2)}) {
    EXPECT_THROW(FilePath(folder, name), IllegalNameException);
  }
  EXPECT_THROW(MakeDirectoryPath("/").GetParentDirectory(), MiscDiskException);
}

TEST(FileNames, Rules) {
  // Colon, star and question mark become hyphens; slash, backslash and line feed become
  // underscores.
  EXPECT_EQ(SanitizeName("a:b*c?/d\\\n.gif"), "a-b-c-_d__.gif");
  EXPECT_EQ(SanitizeWebName("my \"page\".html"), "my-'page'.html");
  EXPECT_EQ(SanitizeShortName(".hidden:1"), "_hidden-1");
  EXPECT_EQ(SanitizeShortName(std::string(40, 'x'), 4).size(), 27u);
  std::string umlauts;
  for (int i = 0; i < 300; ++i) umlauts += "ü";
  // The limit counts bytes, and no letter is split: "ü" takes two, so 252 bytes are 126 whole
  // letters.
  EXPECT_EQ(SanitizeName(umlauts, 1).size(), 252u);
}

TEST(FileURL, EscapesWhatAddressesReserve) {
  EXPECT_EQ(PathToFileURL(MakeAbsoluteFilePath("/My Pages/a#1;50%.html")), "file:///My%20Pages/a%231%3B50%25.html");
  // The two bytes of "ü" are escaped one by one, the tilde is kept, and the folder's closing slash
  // is left out.
  EXPECT_EQ(PathToFileURL(MakeDirectoryPath("/ü~")), "file:///%C3%BC~");
}

TEST(PathBlock, RoundTrip) {
  FilePath path = MakeAbsoluteFilePath("/ü/a");
  EXPECT_EQ(FilePathFromUTF8Block(*PathToUTF8Block(path)), path);
  // Even an empty path gives a block of one byte.
  EXPECT_EQ(PathToUTF8Block(FilePath())->GetSize(), 1u);
  EXPECT_TRUE(DirectoryPathFromUTF8Block(*PathToUTF8Block(DirectoryPath())).IsEmpty());
}
