/*
 * Tests services built on top of plain files: scanning, name patterns, unique names, exchanging,
 * the trash, links, standard folders and volumes. Each test works in the temporary folder of
 * TestFolder, fills it, and compares what a call returns or leaves on the disk. Where a service
 * depends on environment variables, a ScopedVariable is set before the call, so that the user's
 * own folders stay out of it.
 */
#include <gmock/gmock.h>

#include "foundation/files/file_system.h"
#include "foundation/files/file_type_filter.h"
#include "foundation/files/folder_scanner.h"
#include "foundation/files/path_block.h"
#include "foundation/files/safe_file_writer.h"
#include "foundation/files/trash.h"
#include "foundation/files/volume.h"
#include "tests/foundation/files/test_folder.h"
#include "tests/foundation/scoped_variable.h"

namespace {

namespace fs = std::filesystem;
using FileServices = TestFolder;

TEST_F(FileServices, ScannerAsksItsClientAndRemembers) {
  struct Scanner : SFolderScanner {
    void HandleFile(const FilePath& file) override { names.push_back(file.GetName()); }
    bool ShouldFollowShortcut(const FilePath& link) override { return link.GetName() != "refused"; }
    // Refusing each folder keeps "b" in "inner" out of the names. The top folder is not asked
    // about unless SetOfferTopFolder(true) was called, and then this refusal leaves asked_first
    // with nothing.
    bool ShouldEnterFolder(const DirectoryPath&) override { return false; }
    std::vector<std::string> names;
  } scanner, asked_first;
  CreateEmptyFile(CreateFolder(folder_, "inner"), "b");
  Make("a", "");
  for (const char* link : {"followed", "refused"}) fs::create_symlink("a", folder_.GetText() + link);
  scanner.Scan(folder_);
  // The scanner remembers the first scan, so the second adds no names.
  scanner.Scan(folder_);
  EXPECT_THAT(scanner.names, testing::ElementsAre("a", "followed"));
  asked_first.SetOfferTopFolder(true);
  asked_first.Scan(folder_);
  EXPECT_TRUE(asked_first.names.empty());
}

TEST_F(FileServices, FiltersAndPatternsFindFiles) {
  const FilePath file = Make("a.b.GIF", "");
  // Only the last part of "a.b.GIF" counts as the extension, and its case does not matter.
  EXPECT_TRUE(FileTypeFilter({}, FourCC("GIFf"), u"gif").Matches(file));
  EXPECT_FALSE(FileTypeFilter({}, FourCC("JPEG"), u"jpg").Matches(file));
  // kAnyCode lets the file through although its extension is not jpg.
  EXPECT_TRUE(FileTypeFilter({}, FileTypeFilter::kAnyCode, u"jpg").Matches(file));
  EXPECT_EQ(FindMatchingEntry(folder_, "*.G?F*"), file);
  // A pattern has to cover the whole name, so "*.b" does not match "a.b.GIF".
  EXPECT_THROW(FindMatchingEntry(folder_, "*.b"), FileNotFoundException);
}

TEST_F(FileServices, UniqueNames) {
  // These names are taken, which forces numbers in the cases below. For "a " the trailing space
  // goes, "a.gif" and "a_1.gif" exist, and "a_2.gif" is free. The digits pad the number: 2 gives
  // "_01", and with an empty base 3 gives "001" without the underscore. An empty extension becomes
  // "tmp", and a long base is cut to 247 letters, 251 with ".gif".
  for (const char* name : {"page.html.tmp", "a.gif", "a_1.gif", ".gif"}) Make(name, "");
  const std::tuple<std::string, const char*, int, std::string> cases[] = {
      {"page.html", "", 0, "page.html_1.tmp"},
      {"page.html", "", 2, "page.html_01.tmp"},
      {"a ", ".gif", 1, "a_2.gif"},
      {"", "gif", 3, "001.gif"},
      {"x/y", "gif", 1, "x_y.gif"},
      {std::string(300, 'n'), "gif", 1, std::string(247, 'n') + ".gif"}};
  for (const auto& [base, extension, digits, name] : cases)
    EXPECT_EQ(MakeUniqueFileName(folder_, base, extension, digits), name);
}

TEST_F(FileServices, ExchangeMovesContentsAndTimesButNotLocks) {
  const FilePath a = Make("a", "first"), b = Make("b", "second");
  const auto long_ago = std::chrono::system_clock::from_time_t(1'000'000);
  // The lock stays with the name "a", while the old time moves to "b" together with the content.
  SetFileInfo(a, {.created = {}, .modified = long_ago, .locked = true});
  ExchangeFiles(a, b);
  EXPECT_EQ(Read(a) + Read(b), "secondfirst");
  EXPECT_TRUE(GetFileInfo(a).locked);
  EXPECT_FALSE(GetFileInfo(b).locked);
  EXPECT_EQ(GetFileInfo(b).modified, long_ago);
  EXPECT_THROW(ExchangeFiles(b, FilePath(folder_, "none")), FileNotFoundException);
  // The failed exchange has left the existing file as it was.
  EXPECT_EQ(Read(b), "first");
}

TEST_F(FileServices, WritingInPlaceKeepsTheFileItself) {
  const FilePath file = Make("a", "a long text"), twin(folder_, "twin");
  // Both names lead to one file. Had the writer put a new file in place of the old one, "twin"
  // would still hold the long text; reading exactly "-12" also shows that the rest of the old
  // content was cut off.
  fs::create_hard_link(file.GetText(), twin.GetText());
  StSafeFileWriter writer(file, std::endian::big, StSafeFileWriter::Way::kInPlace);
  writer.GetStream().WriteDecimalText(-12);
  writer.Commit();
  EXPECT_EQ(Read(twin), "-12");
}

TEST_F(FileServices, TrashKeepsEveryFileWithItsRecord) {
  const ScopedVariable data("XDG_DATA_HOME", folder_.GetText() + "data");
  // Both files have the same name, so the second one is stored as "my set.irs_1", and its record
  // gets the same suffix.
  for (const char* content : {"first", "second"}) MoveToRecycleBin(Make("my set.irs", content));
  const std::string trash = folder_.GetText() + "data/Trash/";
  EXPECT_FALSE(ContainsEntry(folder_, "my set.irs"));
  EXPECT_EQ(Read(MakeFilePath(trash + "files/my set.irs")) + Read(MakeFilePath(trash + "files/my set.irs_1")),
            "firstsecond");
  // The record holds the original path, without the suffix and with the space escaped. Only the
  // first digit of the year is compared, as the rest depends on the clock.
  EXPECT_THAT(Read(MakeFilePath(trash + "info/my set.irs_1.trashinfo")),
              testing::StartsWith("[Trash Info]\nPath=" + folder_.GetText() + "my%20set.irs\nDeletionDate=2"));
  EXPECT_THROW(MoveToRecycleBin(FilePath(folder_, "none")), FileNotFoundException);
}

TEST_F(FileServices, LinksThatLeadNowhereFail) {
  const DirectoryPath inner = CreateFolder(folder_, "inner");
  // "loop" points to itself, so the system can never resolve it; "broken" points to a name that
  // does not exist.
  for (auto [link, target] : {std::pair("good", "inner"), {"broken", "none"}, {"loop", "loop"}})
    fs::create_symlink(target, folder_.GetText() + link);
  EXPECT_EQ(ResolveShortcut(FilePath(folder_, "good")), inner);
  EXPECT_THROW(ResolveShortcut(FilePath(folder_, "broken")), FileNotFoundException);
  EXPECT_THROW(ResolveShortcut(FilePath(folder_, "loop")), FileException);
  // The destination comes first. A source folder that cannot be reached gives false here, not an
  // exception.
  EXPECT_FALSE(CopyFilesTo(inner, DirectoryPath(folder_, "broken")));
}

TEST_F(FileServices, StandardFoldersAndVolumes) {
  const ScopedVariable configuration("XDG_CONFIG_HOME", folder_.GetText()), home("HOME", "/home/ann"),
      temporary("TMPDIR", folder_.GetText());
  // $HOME in the entry is replaced by the variable set above. Documents has no entry, so the home
  // folder itself is returned.
  Make("user-dirs.dirs", "# made by the desktop\nXDG_PICTURES_DIR=\"$HOME/My Photos\"\n");
  EXPECT_EQ(GetStandardFolder(StandardFolder::kPictures).GetText(), "/home/ann/My Photos/");
  EXPECT_EQ(GetStandardFolder(StandardFolder::kDocuments).GetText(), "/home/ann/");
  EXPECT_TRUE(GetAppTempFolder("ours", false).IsEmpty());
  // A plain file already has this name in the temporary folder, so no folder can be made there.
  EXPECT_THROW(GetAppTempFolder("user-dirs.dirs"), NanoTrellis::OperationFailedException);

  // The path does not exist, so the root has to be found from the nearest folder above it that
  // does. On Linux /proc is a mount of its own, which makes the answer predictable.
  EXPECT_EQ(GetVolumeRoot(MakeFilePath("/proc/no/such/file")).GetText(), "/proc/");
  EXPECT_EQ(VolumeRootFromUTF8Block(*PathToUTF8Block(MakeFilePath("/proc/self"))).GetText(), "/proc/");
  EXPECT_GT(GetVolumeInfo(GetVolumeRoot(folder_)).total_bytes, 0u);
  EXPECT_TRUE(GetVolumeInfo(DirectoryPath(folder_, "none")).has_no_root);
}

}  // namespace
