/*
 * Checks what a preview tells about an exported image, the page and files it writes, and the list
 * of browsers. The tests of facts fill a PreviewFacts by hand and compare its text lines. The
 * tests of pages first point TMPDIR at the test's own folder, so that the written files land
 * there. Two of them then load a document from a FakeSource, change its layers or format, and read
 * back what WritePreviewPage left on disk. The browser list goes through a PropertyScope and back.
 */
#include "ui/output/preview/browser_preview.h"

#include <gmock/gmock.h>

#include "document/image_document.h"
#include "formats/format_helper.h"
#include "foundation/files/file_system.h"
#include "foundation/text/native_text.h"
#include "framework/core/progress_scope.h"
#include "framework/core/properties/property_scope.h"
#include "tests/document/fake_source.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/scoped_variable.h"
#include "ui/output/preview/browser_list.h"
#include "ui/output/preview/preview_folder.h"
#include "ui/output/preview/preview_info_block.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::vector<std::string> Describe(const PreviewFacts& facts) {
  std::vector<std::string> lines;
  // Native strings let the matchers compare with plain literals and print readable failures.
  for (const std::u16string& line : DescribePreview(facts)) lines.push_back(WStringToNativeString(line));
  return lines;
}

TEST(PreviewInfo, TellsTheFacts) {
  // A single group with neither a total size nor an image count: the size becomes two dashes and
  // the line about images is absent.
  PreviewFacts facts{{{SliceGroupID{1}, MakeDefaultSettings(FileFormat::kJPEG)}}, 400, 300};
  EXPECT_THAT(Describe(facts), ElementsAre("Format: JPEG", "Dimensions: 400w x 300h", "Size: --",
                                           "Settings: Quality is 60, Non-Progressive, Optimized on"));
  // A second format turns the first line into Mixed, and the settings line disappears because no
  // summary could hold for both.
  facts.targets[SliceGroupID{2}] = MakeDefaultSettings(FileFormat::kGIF);
  // The value has to be 64 bits wide before the shift: 5 * 2^30 is 5368709120, more than an
  // int32_t holds.
  facts.total_size = int64_t{5} << 30;
  facts.image_count = 2;
  EXPECT_THAT(Describe(facts), ElementsAre("Format: Mixed", testing::_, "Size: 5G", "Images: 2"));
}

TEST(PreviewInfo, LeavesOutSettingsThatDiffer) {
  TargetSettings gif = MakeDefaultSettings(FileFormat::kGIF);
  gif.num_colors = 128;
  gif.dither_percent = 88;
  gif.transparency_dither_algorithm = DitherAlgorithm::kDiffusion;
  // The end of the summary that is the same in the cases where the format stays GIF or becomes
  // PNG8.
  const std::string rest = "Transparency on, 100% Diffusion Transparency Dither, Non-Interlaced, 0% Web Snap";
  using Change = void (*)(PreviewFacts&, TargetSettings&, TargetSettings&);
  // Each change starts from two equal GIF groups and may alter the facts or either group. What
  // both still share must stay in the summary, and what differs must drop out.
  const std::pair<Change, std::string> cases[] = {
      {[](auto&, auto&, auto&) {}, "Selective, 128 Colors, 88% Diffusion Dither, " + rest},
      {[](auto& facts, auto&, auto&) {
         // Both palettes came out with 17 colours, so that number replaces the 128 asked for. The
         // frames show up here but not in the PNG8 case, which has 3 of them too.
         facts.palette_sizes = {17, 17}, facts.frame_count = 3;
       },
       "Selective, 17 Colors, 88% Diffusion Dither, 3 frames, " + rest},
      {[](auto& facts, auto& a, auto& b) { facts.frame_count = 3, a.file_format = b.file_format = FileFormat::kPNG8; },
       "Selective, 128 Colors, 88% Diffusion Dither, " + rest},
      {[](auto& facts, auto&, auto& b) {
         // Palettes of 17 and 18 colours leave no common count. Dither of 88 and 5 loses its
         // percentage, while the method, still equal, stays.
         facts.palette_sizes = {17, 18}, b.dither_percent = 5;
       },
       "Selective, Diffusion Dither, " + rest},
      {[](auto&, auto& a, auto& b) { a.dither_algorithm = b.dither_algorithm = DitherAlgorithm::kFastDiffusion; },
       "Selective, 128 Colors, , " + rest},
      {[](auto&, auto& a, auto& b) { a.lossy = b.lossy = 9, b.num_colors = 8; },
       "Selective, 88% Diffusion Dither, Lossy: 9, " + rest},
      {[](auto&, auto& a, auto& b) { a = b = MakeDefaultSettings(FileFormat::kPNG24), b.interlaced = true; },
       "Transparency on"},
      {[](auto&, auto& a, auto& b) { a.file_format = b.file_format = FileFormat::kSVG; }, ""},
  };
  for (const auto& [change, summary] : cases) {
    // Made anew for each row, so that no change leaks into the next. The references passed on
    // point into the map of these facts.
    PreviewFacts facts{{{SliceGroupID{1}, gif}, {SliceGroupID{2}, gif}}};
    change(facts, facts.targets[SliceGroupID{1}], facts.targets[SliceGroupID{2}]);
    EXPECT_EQ(Describe(facts).back(), "Settings: " + summary);
  }
}

TEST(BrowserPreview, NamesItsImage) {
  // Only the last extension is replaced, so the dot inside the name survives. With nothing before
  // the extension, a fixed name without any extension steps in.
  EXPECT_EQ(MakePreviewImageName(FileFormat::kPNG8, "my.photo.html"), "my.photo.png");
  EXPECT_EQ(MakePreviewImageName(FileFormat::kWBMP, ".htm"), "Untitled");
}

class BrowserPreviewPage : public TestFolder {};

// In the temporary folder of all users.
TEST_F(BrowserPreviewPage, FindsAPlaceWhateverOthersLeaveThere) {
  const ScopedVariable temporary("TMPDIR", folder_.GetText());
  const DirectoryPath first = MakePreviewFolder("photo");
  const std::filesystem::path ours = std::filesystem::path(first.GetEntryText()).parent_path();
  // A folder of this age may be taken again, so the next call returns the same path. The call
  // after that finds it in use and has to pick another.
  std::filesystem::last_write_time(first.GetText(),
                                   std::filesystem::file_time_type::clock::now() - std::chrono::days(2));
  // A link without a target must not make the next call fail when it goes through the folder.
  std::filesystem::create_symlink("nowhere", ours / "link");
  EXPECT_EQ(MakePreviewFolder("photo"), first) << "which was old";
  EXPECT_NE(MakePreviewFolder("photo"), first);

  std::filesystem::permissions(ours, std::filesystem::perms::all);  // as if somebody else had made it
  const std::string elsewhere = MakePreviewFolder("photo").GetText();
  // The slash keeps a neighbour whose name merely begins like ours from counting as a place inside
  // it.
  EXPECT_FALSE(elsewhere.starts_with(ours.string() + "/")) << elsewhere;
}

TEST_F(BrowserPreviewPage, OfLayersHasItsBlockBelowThem) {
  const ScopedVariable temporary("TMPDIR", folder_.GetText());
  RegisterImages();
  FakeSource source;
  CImageDocument document(source);
  LProgressScope loading, previewing;
  document.ReloadFromHost(loading, true);
  // The layer marked false must not be counted, which is why the page speaks of 2 images and not
  // 3.
  document.GetCSSLayersSettings() = {true, {{1, "sky", true}, {2, "hidden", false}, {3, "sea", true}}};
  const std::vector<uint8_t> page = ReadWholeFile(WritePreviewPage(document, previewing));
  EXPECT_THAT(std::string(page.begin(), page.end()),
              testing::AllOf(HasSubstr("left:1px; top: 105px;"), HasSubstr("Images: 2")));
  // A preview goes to the temporary folder only; nothing may be written back to the source.
  EXPECT_TRUE(source.written.empty());
}

TEST_F(BrowserPreviewPage, EmbedsAnObjectByAScriptFile) {
  const ScopedVariable temporary("TMPDIR", folder_.GetText());
  RegisterImages();
  // Passes whatever arguments it gets to the PNG24 writer, so that the SWF format has a working
  // writer without an encoder of its own.
  const auto any_writer = [](const TargetSettings&, auto&&... rest) {
    return CreateFormatForTarget(MakeDefaultSettings(FileFormat::kPNG24), rest...);
  };
  RegisterFormatHelper(FileFormat::kSWF,
                       {.description = {"$$$/Format/Stub=Stub", u"swf", u"swf", "image/x-stub", 0, std::endian::big},
                        .create_writer = any_writer});
  FakeSource source;
  CImageDocument document(source);
  LProgressScope loading, previewing;
  document.ReloadFromHost(loading, true);
  document.SetCurrentTargetSettings(MakeDefaultSettings(FileFormat::kSWF));
  const FilePath page = WritePreviewPage(document, previewing);
  const auto read = [](const FilePath& file) {
    const std::vector<uint8_t> bytes = ReadWholeFile(file);
    return std::string(bytes.begin(), bytes.end());
  };
  // The page refers only to the script, and the script in turn names the object. Both names keep
  // the dot in my.poster.
  EXPECT_THAT(read(page), HasSubstr(R"(<script src="images/my.poster.js")"));
  EXPECT_THAT(read(FilePath(DirectoryPath(page.GetParentDirectory(), "images"), "my.poster.js")),
              HasSubstr("images/my.poster.swf"));
}

TEST(BrowserList, KeepsACurrentBrowserThatExists) {
  const FilePath shell = MakeFilePath("/bin/sh"), gone = MakeFilePath("/no/surf"), namesake = MakeFilePath("/no/sh");
  // The current browser starts out as one that does not exist, so settling has to move on to the
  // shell.
  BrowserList list{{shell, gone}, gone};
  list.Add(namesake);
  list.SettleCurrent();
  EXPECT_EQ(list.current, shell);
  // Adopting makes a browser current without listing it twice: the order below is still that of
  // the first additions, and the shell, adopted last, is current.
  list.Adopt(namesake);
  list.Adopt(shell);

  PropertyScope stored("stored");
  list.Write(stored);
  EXPECT_THAT(BrowserList::Read(stored).browsers, ElementsAre(shell, gone, namesake));
  // With this integer stored, the current browser still reads back, but settling leaves it empty.
  // Callers have to expect an empty current browser.
  stored.SetInteger("BrowserList", 3);
  list = BrowserList::Read(stored);
  EXPECT_EQ(list.current, shell);
  list.SettleCurrent();
  EXPECT_TRUE(list.current.IsEmpty());
}

}  // namespace
