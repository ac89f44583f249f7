#include "host/file_saving.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <future>

#include "host/file_bytes.h"
#include "platform/file_tree.h"
#include "platform/files.h"

namespace fs = std::filesystem;
using platform::File;

namespace {

constexpr std::string_view kHiddenPrefix = ".trimwell-", kUniquePart = "XXXXXX";

int OpenFolder(const fs::path& folder) { return open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC); }

// Makes a hidden folder and locks it. Another run may take it for abandoned in between: then another one is made.
fs::path MakeHiddenFolder(const fs::path& folder, int& lock) {
  for (;;) {
    std::string name = folder / std::string(kHiddenPrefix).append(kUniquePart);
    if (mkdtemp(name.data()) == nullptr) throw std::system_error(errno, std::generic_category());
    lock = OpenFolder(name);
    flock(lock, LOCK_EX);  // where the disk knows no locks, nobody gets one and nothing is removed
    if (fs::exists(name)) return name;
    close(lock);
  }
}

// Some disks take long to forget a file, but many at once as quickly as one.
void RemoveSideBySide(const std::vector<fs::path>& files) {
  constexpr size_t kAtOnce = 16;
  std::vector<std::future<void>> removals;
  for (size_t first = 0; first < std::min(kAtOnce, files.size()); ++first) {
    removals.push_back(std::async(std::launch::async, [&files, first] {
      std::error_code ignored;
      for (size_t i = first; i < files.size(); i += kAtOnce) fs::remove(files[i], ignored);
    }));
  }
}

// A move would succeed also where writing doesn't, and put a file in the place of a device.
void RequireReplaceable(const fs::path& target) {
  if (fs::is_directory(target)) throw std::system_error(std::make_error_code(std::errc::is_a_directory));
  if (!fs::is_regular_file(target)) throw Failure(target.string() + ": can't be written: it isn't an ordinary file");
  if (!platform::GetEntryInfo(target).writable) throw Failure(target.string() + ": the file is write-protected");
}

// Only the system's administrator may give a file away; others can keep its group.
void TakeOwnerAndPermissions(const fs::path& staged, const fs::path& target) {
  struct stat old;
  if (stat(target.c_str(), &old) == 0 && chown(staged.c_str(), old.st_uid, old.st_gid) != 0)
    std::ignore = chown(staged.c_str(), uid_t(-1), old.st_gid);
  fs::permissions(staged, fs::status(target).permissions());
}

void WriteNewFile(const fs::path& path, std::span<const uint8_t> bytes) {
  File file = File::Create(path);
  file.WriteAt(0, bytes);
  file.Sync();
}

}  // namespace

StagingFolder::StagingFolder(const fs::path& folder) {
  try {
    hidden_ = MakeHiddenFolder(folder, lock_);
    path_ = hidden_ / (folder / "").lexically_normal().parent_path().filename();
    fs::create_directories(path_);
  } catch (const std::system_error& error) {
    rmdir(hidden_.c_str());
    close(lock_);
    throw Failure(folder.string() + ": nothing can be saved there: " + SystemReason(error.code()));
  }
}

StagingFolder::~StagingFolder() {
  std::error_code ignored;
  try {
    std::vector<fs::path> files = ListFiles();
    for (fs::path& file : files) file = path_ / file;
    if (files.size() > 1) RemoveSideBySide(files);
  } catch (const std::exception&) {  // then all of them go one by one
  }
  fs::remove_all(hidden_, ignored);
  close(lock_);
}

std::vector<fs::path> StagingFolder::ListFiles() const {
  std::vector<fs::path> files;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(hidden_))
    if (entry.is_regular_file()) files.push_back(entry.path().lexically_relative(path_));
  std::sort(files.begin(), files.end());
  return files;
}

void RemoveAbandonedStagingFolders(const fs::path& folder) {
  std::error_code error;  // what can't be tidied is no reason to save nothing
  for (fs::directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
    const std::string name = entry->path().filename();
    if (!name.starts_with(kHiddenPrefix) || name.size() != kHiddenPrefix.size() + kUniquePart.size()) continue;
    const int lock = OpenFolder(entry->path());
    if (lock < 0) continue;
    std::error_code ignored;
    if (flock(lock, LOCK_EX | LOCK_NB) == 0) fs::remove_all(entry->path(), ignored);
    close(lock);
  }
}

FileMover::~FileMover() {
  std::error_code ignored;
  for (auto step = steps_.rbegin(); step != steps_.rend(); ++step)
    step->old.empty() ? void(fs::remove(step->place, ignored)) : fs::rename(step->old, step->place, ignored);
  on_other_disks_.clear();
  for (auto folder = new_folders_.rbegin(); folder != new_folders_.rend(); ++folder) fs::remove(*folder, ignored);
}

void FileMover::Keep() {
  steps_.clear();
  new_folders_.clear();
}

void FileMover::Move(const fs::path& staged, const fs::path& target) {
  try {
    MakeFolder(target.parent_path());
    if (fs::exists(target)) RequireReplaceable(target);
    if (!Rename(staged, target, old_files_)) MoveToOtherDisk(staged, target);
  } catch (const std::system_error& error) {
    throw Failure(target.string() + ": can't be written: " + SystemReason(error.code()));
  }
}

void FileMover::MakeFolder(const fs::path& folder) {
  if (folder.empty() || fs::exists(folder)) return;
  MakeFolder(folder.parent_path());
  if (fs::create_directory(folder)) new_folders_.push_back(folder);
}

// False when the target lies on another disk. The old file gets a second name, under which it outlives the new one.
bool FileMover::Rename(const fs::path& staged, const fs::path& target, const StagingFolder& old_files) {
  if (fs::exists(target)) TakeOwnerAndPermissions(staged, target);
  std::error_code error;
  fs::path old;
  if (fs::exists(fs::symlink_status(target))) {
    old = old_files.path() / std::to_string(steps_.size());
    fs::create_hard_link(target, old, error);
    if (error == std::errc::cross_device_link) return false;
    if (error) fs::copy_file(target, old);  // some file systems know no second names
  }
  fs::rename(staged, target, error);
  if (error == std::errc::cross_device_link) return false;
  if (error) throw std::system_error(error);
  steps_.push_back({target, old});
  return true;
}

void FileMover::MoveToOtherDisk(const fs::path& staged, const fs::path& target) {
  const fs::path folder = fs::absolute(target).parent_path();
  const auto [entry, is_new] = on_other_disks_.try_emplace(folder, folder);
  if (is_new) RemoveAbandonedStagingFolders(folder);
  const StagingFolder& near = entry->second;
  const fs::path copy = near.path() / "new";
  WriteNewFile(copy, ReadFile(staged));
  if (!Rename(copy, target, near)) throw std::system_error(std::make_error_code(std::errc::cross_device_link));
}

void WriteFile(const fs::path& path, std::span<const uint8_t> bytes) {
  const fs::path target = fs::is_symlink(path) ? fs::weakly_canonical(path) : path;
  const fs::path folder = fs::absolute(target).parent_path();
  RemoveAbandonedStagingFolders(folder);
  const StagingFolder staging(folder);
  const fs::path staged = staging.path() / target.filename();
  try {
    WriteNewFile(staged, bytes);
  } catch (const std::system_error& error) {
    throw Failure(path.string() + ": can't be written: " + SystemReason(error.code()));
  }
  FileMover mover(staging);
  mover.Move(staged, target);
  mover.Keep();
}
