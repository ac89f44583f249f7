/*
 * Tests ports, folder entries, safe saving and the application's folders against the real file
 * system. Save shows the normal path of a safe write: open a writer, fill its stream, commit;
 * without the commit the target keeps its old content. Failures that are hard to provoke are
 * played out for real, with child processes that run into a size limit or are killed, a change of
 * the effective user, and threads that race for one folder.
 */
#include <signal.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <barrier>
#include <chrono>
#include <thread>

#include "foundation/files/app_folders.h"
#include "foundation/files/file_system.h"
#include "foundation/files/safe_file_writer.h"
#include "tests/foundation/files/test_folder.h"

namespace {

class Files : public TestFolder {
 protected:
  // The target may be missing or may be a link. WriteCString adds no zero byte here, which the
  // exact comparisons in the tests rely on.
  void Save(const FilePath& target, std::string_view content) {
    StSafeFileWriter writer(target, std::endian::big);
    writer.GetStream().WriteCString(content);
    writer.Commit();
  }
};

}  // namespace

TEST_F(Files, Ports) {
  FilePath path = Make("a", std::string(100, 'a'));
  std::unique_ptr<FilePort> port = OpenPort(path, FileUse::kWriting);
  uint8_t bytes[10];
  // Ten bytes from 95 would need a length of 105, but the file has 100. Such a read throws and
  // does not return a part.
  EXPECT_THROW(port->ReadAt(95, bytes), ReadOffEndException);
  port->ReadAt(0, bytes);
  EXPECT_EQ(bytes[9], 'a');
  port->WriteAt(200, bytes);
  // Writing past the end makes the file longer: 200 + 10 = 210. The new length is visible while
  // the writing port is still open.
  EXPECT_EQ(OpenPort(path, FileUse::kReading)->GetLength(), 210u);
  // `port` still has the file open for writing. That shuts out a second writer, though the reader
  // above was let in.
  EXPECT_THROW(OpenPort(path, FileUse::kWriting), FileAlreadyOpenException);
  EXPECT_THROW(OpenPort(FilePath(folder_, "b"), FileUse::kReading), FileNotFoundException);
}

TEST_F(Files, AFullDiskIsReported) {
  FilePath path = Make("a", "");
  // A limit on the size of files in a process of its own stands for the end of the disk.
  pid_t child = fork();
  if (child == 0) {
    // By default this signal would kill the process at the limit. When it is ignored, the write
    // returns an error that can become an exception.
    signal(SIGXFSZ, SIG_IGN);
    rlimit limit{1000, 1000};
    setrlimit(RLIMIT_FSIZE, &limit);
    int result = 1;
    try {
      // 1500 bytes do not fit under the limit of 1000, so the write can be done in part at most.
      OpenPort(path, FileUse::kWriting)->WriteAt(0, std::vector<uint8_t>(1500));
    } catch (const DiskFullException&) {
      result = 0;
    }
    // Leaves at once. A normal return would run the fixture's destructor in the child and delete
    // the folder that the parent still uses.
    _exit(result);
  }
  int status;
  waitpid(child, &status, 0);
  // Zero means a normal exit with result 0; a child killed by a signal gives another status.
  EXPECT_EQ(status, 0);
}

TEST_F(Files, Entries) {
  EXPECT_THROW(CreateFolder(DirectoryPath(folder_, "no"), "a"), FileNotFoundException);
  DirectoryPath sub = CreateFolder(folder_, "sub");
  const DirectoryPath outside = GetCurrentDirectory();
  {
    // The old current directory comes back at the end of this scope.
    const StCurrentDirectory inside(sub);
    EXPECT_EQ(MakeAbsoluteFilePath("x"), FilePath(sub, "x"));
  }
  EXPECT_EQ(GetCurrentDirectory(), outside);
  EXPECT_EQ(FindEntry(folder_, "sub"), sub);
  EXPECT_THROW(CreateFolder(folder_, "sub"), DuplicateNameException);
  FilePath file = Make("a", "new");
  EXPECT_THROW(CreateEmptyFile(folder_, "a"), DuplicateNameException);
  Make("b", "b");
  Save(FilePath(sub, "a"), "old");
  // Copies from the second folder into the first. "b" is missing in `sub` and gets copied, while
  // "a" is there already and stays "old". CopyFileTo below does replace it.
  EXPECT_TRUE(CopyFilesTo(sub, folder_));
  EXPECT_EQ(Read(FilePath(sub, "a")), "old");
  EXPECT_EQ(Read(FilePath(sub, "b")), "b");
  CopyFileTo(FilePath(sub, "a"), file);
  EXPECT_EQ(Read(FilePath(sub, "a")), "new");
  EXPECT_EQ(GetFileInfo(file).size, 3u);
  EXPECT_LT(std::chrono::system_clock::now() - GetFileInfo(file).modified, std::chrono::hours(1));
  DeleteFile(file);
  EXPECT_FALSE(Exists(file));
  EXPECT_THROW(DeleteFile(file), FileNotFoundException);
  EXPECT_EQ(ListFolder(folder_), (std::vector<std::string>{"b", "sub"}));
}

TEST_F(Files, SafeWriting) {
  FilePath target = Make("a.gif", "old");
  // 06640 has the set-user and set-group bits on top of 0640. The saved file has to keep 0640 and
  // lose those two.
  std::filesystem::permissions(target.GetText(), std::filesystem::perms(06640));
  {
    // Neither this writer nor the next one commits, so no temporary file and no "new" may remain.
    StSafeFileWriter given_up(target, std::endian::big);
    given_up.GetStream().WriteCString("half");
  }
  { StSafeFileWriter given_up(FilePath(folder_, "new"), std::endian::big); }
  EXPECT_EQ(ListFolder(folder_), std::vector<std::string>{"a.gif"});
  EXPECT_EQ(Read(target), "old");

  std::string other = "somebody else's";
  // This is an obvious name for a temporary file, so the writer has to find another one and leave
  // this content alone. Two entries at the end show that its own temporary file is gone.
  Make("a.gif.tmp", other);
  Save(target, "new");
  EXPECT_EQ(Read(target), "new");
  EXPECT_EQ(std::filesystem::status(target.GetText()).permissions(), std::filesystem::perms(0640));
  EXPECT_EQ(Read(FilePath(folder_, "a.gif.tmp")), other);
  EXPECT_EQ(ListFolder(folder_).size(), 2u);

  FilePath link(folder_, "link");
  std::filesystem::create_symlink("a.gif", link.GetText());
  // The file behind the link is replaced, and the link itself stays a link.
  Save(link, "through the link");
  EXPECT_EQ(Read(target), "through the link");
  EXPECT_TRUE(std::filesystem::is_symlink(link.GetText()));

  std::filesystem::permissions(target.GetText(), std::filesystem::perms(0444));
  // A read-only target is refused when the writer is made, before it adds an entry: the folder
  // still has its three.
  EXPECT_THROW(StSafeFileWriter(target, std::endian::big), FileLockedException);
  EXPECT_EQ(ListFolder(folder_).size(), 3u);
}

// Whoever plants a file in a folder of several people gets no right over what replaces it.
TEST_F(Files, SafeWritingOverFilesOfOthers) {
  // Changing owners and switching the effective user need root.
  if (geteuid() != 0) GTEST_SKIP() << "only the administrator can play two people";
  constexpr uid_t kOwn = 2001, kOther = 2002;
  const struct {
    // Group and others keep write permission only where the folder grants it to them: 0777 in a
    // 0775 folder becomes 0775. A sticky folder, 01777, grants no more than 0755 does, so 0666
    // becomes 0644. In the last case the file belongs to a foreign group, and of 0660 only the
    // owner's 0600 is left.
    mode_t folder, planted, replaced;
    gid_t group = 0;  // his own
  } kCases[] = {{0777, 06777, 0777}, {0775, 06777, 0775}, {0775, 0664, 0664},
                {0755, 0666, 0644},  {01777, 0666, 0644}, {0755, 0660, 0600, kOther}};
  for (const auto& [folder_mode, planted, replaced, group] : kCases) {
    const std::string folder = folder_.GetText();
    const FilePath target = Make("a", "old");
    // A group of -1 leaves the folder's group unchanged. Failing calls return -1, so the sum is 0
    // only if both succeed.
    ASSERT_EQ(chown(folder.c_str(), kOwn, gid_t(-1)) + chown(target.GetText().c_str(), kOther, group), 0);
    // The modes are set after the owners, because chown may clear the set-user and set-group bits.
    ASSERT_EQ(chmod(folder.c_str(), folder_mode) + chmod(target.GetText().c_str(), planted), 0);
    ASSERT_EQ(seteuid(kOwn), 0);
    // Expected, not asserted, so that a failure here cannot skip the return to root below.
    EXPECT_NO_THROW(Save(target, "new"));
    ASSERT_EQ(seteuid(0), 0);
    struct stat status;
    ASSERT_EQ(stat(target.GetText().c_str(), &status), 0);
    EXPECT_EQ(status.st_uid, kOwn);
    EXPECT_EQ(status.st_mode & 07777, replaced) << std::oct << folder_mode << " " << planted;
  }
}

TEST_F(Files, AKilledSaveLeavesAWholeFile) {
  // The versions differ in letter and length, so a mixture or a shortened file equals neither.
  const std::string versions[] = {std::string(200000, 'a'), std::string(100000, 'b')};
  FilePath target = Make("a", versions[0]);
  // Different delays let the kill hit different moments of a save.
  for (int delay : {1, 3, 7, 12, 20}) {
    pid_t child = fork();
    if (child == 0) {
      // This loop has no end. The child leaves only through the signal, so it does not run the
      // fixture's destructor.
      for (int i = 0;; ++i) Save(target, versions[i % 2]);
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(delay));
    kill(child, SIGKILL);
    // Waiting makes sure that the child is gone before the file is read.
    waitpid(child, nullptr, 0);
    std::string content = Read(target);
    EXPECT_TRUE(content == versions[0] || content == versions[1]) << content.size();
  }
}

TEST_F(Files, AppFolders) {
  // With false a missing folder is not created, and an empty path comes back.
  EXPECT_TRUE(GetOutputSettingsFolder(folder_, false).IsEmpty());
  EXPECT_TRUE(ListFolder(folder_).empty());
  // The existing folder is found although its case differs, and it keeps its spelling in the
  // result.
  CreateFolder(folder_, "PRESETS");
  DirectoryPath settings = GetOutputSettingsFolder(folder_, true);
  EXPECT_EQ(settings.GetText(), folder_.GetText() + "PRESETS/Optimized Output Settings/");
  EXPECT_EQ(GetOutputSettingsFolder(folder_, false), settings);
  // A plain file now has the name of the wanted folder. It counts as missing when only looking,
  // and makes creation fail.
  CreateEmptyFile(GetPresetsFolder(folder_, false), "Color Swatches");
  EXPECT_TRUE(GetColorSwatchesFolder(folder_, false).IsEmpty());
  EXPECT_THROW(GetColorSwatchesFolder(folder_, true), FileNotFoundException);
  std::filesystem::create_symlink("nowhere", folder_.GetText() + "link");
  EXPECT_TRUE(FindOrCreateSubfolder(folder_, "link", false).IsEmpty());
  // An empty parent gives an empty path even when creation is asked for.
  EXPECT_TRUE(FindOrCreateSubfolder({}, "a", true).IsEmpty());
}

TEST_F(Files, AFolderThatSomebodyElseHasJustMadeIsTheOneWanted) {
  std::atomic<int> failures = 0;
  for (int round = 0; round < 100; ++round) {
    // Neither the parent nor "settings" exists yet, so the four threads compete for both.
    const DirectoryPath parent(folder_, std::to_string(round));
    std::barrier start(4);
    // Declared after the barrier and so destroyed before it: the threads are joined at the end of
    // each round, while the barrier still exists.
    std::vector<std::jthread> users;
    for (int user = 0; user < 4; ++user)
      users.emplace_back([&] {
        start.arrive_and_wait();
        try {
          FindOrCreateSubfolder(parent, "settings", true);
        } catch (const FileException&) {
          // A thread that comes second finds the folder already made and must accept it, so no
          // failure may be counted.
          ++failures;
        }
      });
  }
  EXPECT_EQ(failures, 0);
}

TEST_F(Files, TemporaryFoldersAreOurs) {
  const char* old = getenv("TMPDIR");
  // Copied at once, because setenv may invalidate the pointer from getenv.
  std::string before = old ? old : "/tmp";
  setenv("TMPDIR", folder_.GetEntryText().c_str(), 1);
  DirectoryPath ours = GetAppTempFolder("ours");
  EXPECT_EQ(std::filesystem::status(ours.GetText()).permissions(), std::filesystem::perms(0700));
  EXPECT_EQ(GetAppTempFolder("ours"), ours);
  std::filesystem::create_symlink("ours", folder_.GetText() + "trap");
  // A link is refused even though it leads to a folder that would itself be accepted.
  EXPECT_THROW(GetAppTempFolder("trap"), NoWritePermissionException);
  setenv("TMPDIR", before.c_str(), 1);
}
