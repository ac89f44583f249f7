/*
 * Checks the files written beside a page: the one-pixel spacer GIF and the copy of the background
 * image. The tests put their files into the folder of the TestFolder fixture and read the written
 * bytes back. ImageMagick and exiftool, called through the shell, judge the pictures from outside,
 * so the tests that use them need these tools installed.
 */
#include "html/page/side_files.h"

#include "platform/colors/color_engine.h"
#include "platform/text/text_bytes.h"
#include "tests/foundation/files/test_folder.h"

class SideFiles : public TestFolder {};

TEST_F(SideFiles, SpacerReplacesALongerFile) {
  // A hundred bytes are more than the GIF has, so leftovers of the old file would show in the
  // size.
  FilePath path = Make("spacer.gif", std::string(100, 'x'));
  WriteSpacerGIF(path);
  std::string bytes = Read(path);
  EXPECT_EQ(bytes.size(), 43u);
  EXPECT_TRUE(bytes.starts_with("GIF89a"));
  // identify prints width, height and alpha. grep -x wants the whole line to be 1 1 0, a single
  // transparent pixel, and its status becomes that of the pipeline.
  std::string command = "identify -format '%w %h %[fx:u.a]' '" + path.GetText() + "' | grep -qx '1 1 0'";
  EXPECT_EQ(system(command.c_str()), 0);
}

TEST_F(SideFiles, BackgroundIsCopiedWhenItIsAnotherFile) {
  // Six bytes of signature and 99,994 more make the 100,000 checked below.
  FilePath source = Make("paper.gif", "GIF89a" + std::string(99'994, 'a'));
  FilePath copy = Make("copy.gif", "old");
  OutputSettings settings;
  settings.background.image_path = source.GetUnicodePath();
  CopyBackgroundImage(settings, copy, copy);
  EXPECT_EQ(Read(copy), Read(source));
  // Source and target are one file here, so emptying the target before reading would destroy the
  // picture.
  CopyBackgroundImage(settings, source, source);
  EXPECT_EQ(Read(source).size(), 100'000u);

  // A file that isn't there, a folder and a path in the style of another system have to give an
  // empty path.
  for (const std::string& missing :
       {folder_.GetText() + "missing.gif", folder_.GetText(), std::string("C:\\paper.gif")}) {
    settings.background.image_path = NanoTrellis::UnicodeString(missing);
    EXPECT_TRUE(FindBackgroundImage(settings.background).IsEmpty()) << missing;
  }
}

// Profile and turned pixels belong to the picture; where it was taken, and with what, to nobody else.
TEST_F(SideFiles, CopiedBackgroundTellsNoMoreThanItShows) {
  const std::string in_folder = "cd '" + folder_.GetText() + "' && ";
  const auto run = [&](const std::string& command) { return system((in_folder + command).c_str()); };
  Make("srgb.icc", std::string(platform::AsText(platform::ColorProfile::SRGB().GetBytes())));
  for (const std::string name : {"a.jpg", "a.png"}) {
    ASSERT_EQ(run("convert -size 40x30 gradient:red-blue -quality 90 " + name +
                  " && exiftool -q -q -overwrite_original -GPSLatitude=48 -Make=Camera -Orientation#=6 -Copyright=Ada"
                  " -XMP:Creator=Ada -Comment=secret '-ICC_Profile<=srgb.icc' " +
                  name),
              0);
    ASSERT_EQ(run("convert -size 90x90 plasma: b.png && cat b.png >> " + name), 0);  // the end of a longer file
    OutputSettings settings;
    settings.background.image_path = FilePath(folder_, name).GetUnicodePath();
    for (const std::string said : {"Orientation: 6\nCopyright: Ada\n", "Orientation: 6\n"}) {
      settings.metadata.add_copyright = said.find("Ada") != said.npos;
      CopyBackgroundImage(settings, FilePath(folder_, "copy"), FilePath(folder_, "copy"));
      // exiftool prints no line for a tag the file lacks, so a place, camera, creator or comment
      // left in the copy would add a line.
      run("exiftool -n -S -Orientation -Copyright -GPSLatitude -Make -Creator -Comment copy > said");
      EXPECT_EQ(Read(FilePath(folder_, "said")), said) << name;
      // The profiles are pulled out and compared byte by byte. Then compare counts the differing
      // pixels, which it reports on stderr, hence 2>&1.
      EXPECT_EQ(run("convert " + name +
                    " a.icc && convert copy copy.icc && cmp a.icc copy.icc && "
                    "test $(compare -metric AE " +
                    name + " copy null: 2>&1) = 0"),
                0)
          << name;
      // A PNG has its own IHDR at byte 12, so a match from byte 100 on would come from the
      // appended b.png.
      EXPECT_EQ(Read(FilePath(folder_, "copy")).find("IHDR", 100), std::string::npos) << name;
    }
  }
}
