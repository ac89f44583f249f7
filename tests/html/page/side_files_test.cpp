#include "html/page/side_files.h"

#include "tests/foundation/files/test_folder.h"

class SideFiles : public TestFolder {};

TEST_F(SideFiles, SpacerReplacesALongerFile) {
  FilePath path = Make("spacer.gif", std::string(100, 'x'));
  WriteSpacerGIF(path);
  std::string bytes = Read(path);
  EXPECT_EQ(bytes.size(), 43u);
  EXPECT_TRUE(bytes.starts_with("GIF89a"));
  std::string command = "identify -format '%w %h %[fx:u.a]' '" + path.GetText() + "' | grep -qx '1 1 0'";
  EXPECT_EQ(system(command.c_str()), 0);
}

TEST_F(SideFiles, BackgroundIsCopiedWhenItIsAnotherFile) {
  FilePath source = Make("paper.gif", "GIF89a" + std::string(99'994, 'a'));
  FilePath copy = Make("copy.gif", "old");
  HTMLBackgroundSettings settings;
  settings.image_path = source.GetUnicodePath();
  CopyBackgroundImage(settings, copy);
  EXPECT_EQ(Read(copy), Read(source));
  CopyBackgroundImage(settings, source);
  EXPECT_EQ(Read(source).size(), 100'000u);

  for (const std::string& missing :
       {folder_.GetText() + "missing.gif", folder_.GetText(), std::string("C:\\paper.gif")}) {
    settings.image_path = NanoTrellis::UnicodeString(missing);
    EXPECT_TRUE(FindBackgroundImage(settings).IsEmpty()) << missing;
  }
}
