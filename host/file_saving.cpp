#include "host/file_saving.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <future>
#include <map>
#include <set>
#include <utility>

#include "host/earlier_results.h"
#include "host/file_bytes.h"
#include "platform/file_tree.h"
#include "platform/files.h"

namespace fs = std::filesystem;
using platform::Descriptor;
using platform::File;

namespace {

constexpr std::string_view kUniquePart = "XXXXXX";

// Lies in every hidden folder of ours: a name alone may be a user's own. Staged and old files have folders beside it.
constexpr char kMarker[] = ".made-by-trimwell", kNewFiles[] = "new", kOldFiles[] = "old";

Descriptor OpenFolder(const fs::path& folder) {
  return Descriptor(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
}

// Where others may write, they can exchange a folder for one of theirs, or for a link. This path leads to the one that
// is open, whatever becomes of its name.
fs::path GetSafePath(int folder) { return "/proc/self/fd/" + std::to_string(folder); }

fs::path GetRealPath(const fs::path& safe_path) {
  std::error_code error;
  return fs::read_symlink(safe_path, error);
}

// Somebody else could put a link into a folder of theirs while we empty it. Ours have the same owner as `own`, and are
// as closed to others as that is: some disks can't close a folder. Killed runs leave an empty one, too. Locks don't
// reach whoever saves to this disk from another machine, so each folder gets a day by the disk's own clock: no save
// takes that long, even where a laptop sleeps meanwhile.
bool IsAbandoned(int folder, int own) {
  constexpr time_t kDay = 24 * 60 * 60;
  struct stat own_status, status;
  std::error_code ignored;
  return flock(folder, LOCK_EX | LOCK_NB) == 0 && fstat(own, &own_status) == 0 && fstat(folder, &status) == 0 &&
         status.st_uid == own_status.st_uid && status.st_mode == own_status.st_mode &&
         own_status.st_mtime - status.st_mtime > kDay &&
         (faccessat(folder, kMarker, F_OK, AT_SYMLINK_NOFOLLOW) == 0 || fs::is_empty(GetSafePath(folder), ignored));
}

[[noreturn]] void ThrowSystemError(int error = errno) { throw std::system_error(error, std::generic_category()); }

// Some disks give everything the same owner, so a new entry tells whose a folder is.
void MarkOwnEmptyFolder(int folder) {
  struct stat status, marker_status;
  if (fstat(folder, &status) != 0) ThrowSystemError();
  // It may be another one of ours, which was open to others. Without need its mode stays as it is: a change can cost
  // the results the group that everything gets in this place.
  constexpr mode_t kOthers = S_IRWXG | S_IRWXO;
  if ((status.st_mode & kOthers) != 0) fchmod(folder, status.st_mode & ~kOthers);
  if (!fs::is_empty(GetSafePath(folder))) ThrowSystemError(ENOTEMPTY);
  if (mkdirat(folder, kMarker, S_IRWXU) != 0) ThrowSystemError();
  if (fstatat(folder, kMarker, &marker_status, AT_SYMLINK_NOFOLLOW) != 0) ThrowSystemError();
  if (marker_status.st_uid != status.st_uid) ThrowSystemError(EACCES);
}

// One without a lock can count as abandoned, so that comes first.
Descriptor MakeHiddenFolder(const fs::path& folder) {
  std::string name = folder / std::string(kHiddenPrefix).append(kUniquePart);
  if (mkdtemp(name.data()) == nullptr) ThrowSystemError();
  try {
    Descriptor hidden = OpenFolder(name);
    if (!hidden) ThrowSystemError();
    flock(hidden.Get(), LOCK_EX);  // where the disk knows no locks, nobody gets one and nothing is removed
    MarkOwnEmptyFolder(hidden.Get());
    return hidden;
  } catch (const std::system_error&) {
    rmdir(name.c_str());
    throw;
  }
}

std::vector<fs::path> ListFilesBelow(const fs::path& folder) {
  std::vector<fs::path> files;
  if (fs::is_symlink(folder)) return files;  // an archive may hold a folder like ours whose link leads to the user's
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
    if (entry.is_regular_file()) files.push_back(entry.path());
  return files;
}

// Some disks take long to forget a file, but many at once as quickly as one.
void RemoveSideBySide(const std::vector<fs::path>& files) {
  constexpr size_t kAtOnce = 16;
  if (files.size() < 2) return;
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

void WriteNewFile(const fs::path& path, std::span<const uint8_t> bytes) {
  File file = File::Create(path);
  file.WriteAt(0, bytes);
  file.Sync();
}

// The marker goes last, so that the next run removes what this one doesn't get to. The folder itself has to go by its
// name, which may lead elsewhere by now: only an empty one does. On a share others may hold it: then the marker
// returns, and the folder's time is so old that the next run tries again.
void RemoveHiddenFolder(int folder) {
  const fs::path hidden = GetSafePath(folder);
  std::error_code ignored;
  for (const char* part : {kNewFiles, kOldFiles}) {
    try {
      RemoveSideBySide(ListFilesBelow(hidden / part));
    } catch (const std::exception&) {  // then all of them go one by one
    }
    fs::remove_all(hidden / part, ignored);
  }
  fs::remove(hidden / kMarker, ignored);
  if (rmdir(GetRealPath(hidden).c_str()) == 0 || mkdirat(folder, kMarker, S_IRWXU) != 0) return;
  constexpr timespec kLongAgo[2] = {};
  futimens(folder, kLongAgo);
}

// Moves files one by one. Unless Keep() is called in the end, every place is as it was before.
class FileMover {
 public:
  explicit FileMover(StagingFolder& staging) : staging_(staging) {}
  ~FileMover() { MoveBack(); }
  FileMover(const FileMover&) = delete;
  FileMover& operator=(const FileMover&) = delete;

  void Move(const FileMove& move);
  void Keep();

  // Answers the folders with old files that can't be moved back.
  std::set<fs::path> MoveBack();

 private:
  struct Step {
    fs::path place;
    fs::path old;  // what was there; empty when nothing was
    StagingFolder* keeper;
  };

  void MakeFolder(const fs::path& folder);
  bool Rename(const FileMove& move, StagingFolder& keeper);
  void MoveToOtherDisk(const FileMove& move);

  StagingFolder& staging_;
  std::map<fs::path, StagingFolder> on_other_disks_;  // by the folder that they serve
  std::vector<Step> steps_;
  std::vector<fs::path> new_folders_;
};

std::set<fs::path> FileMover::MoveBack() {
  std::error_code error;
  std::set<fs::path> kept;
  for (auto step = steps_.rbegin(); step != steps_.rend(); ++step) {
    step->old.empty() ? void(fs::remove(step->place, error)) : fs::rename(step->old, step->place, error);
    if (error && !step->old.empty()) kept.insert(step->keeper->KeepOldFiles());
  }
  steps_.clear();
  on_other_disks_.clear();
  for (auto folder = new_folders_.rbegin(); folder != new_folders_.rend(); ++folder) fs::remove(*folder, error);
  new_folders_.clear();
  return kept;
}

void FileMover::Keep() {
  steps_.clear();
  new_folders_.clear();
}

void FileMover::Move(const FileMove& move) {
  const fs::path& target = move.target;
  try {
    MakeFolder(target.parent_path());
    if (fs::exists(target)) RequireReplaceable(target);
    if (!Rename(move, staging_)) MoveToOtherDisk(move);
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
bool FileMover::Rename(const FileMove& move, StagingFolder& keeper) {
  const auto& [staged, target, is_result] = move;
  std::error_code error, ignored;
  fs::path old;
  if (fs::exists(target)) {
    File(staged, File::Use::kReading).TakeAttributes(target);
    old = keeper.GetPlaceForOld(staged);
    fs::create_directories(old.parent_path());
    fs::create_hard_link(target, old, error);
    if (error == std::errc::cross_device_link) return false;
    if (error) {  // some file systems know no second names
      WriteNewFile(old, ReadFile(target));
      File(old, File::Use::kReading).TakeAttributes(target);
    }
  }
  if (is_result) NoteResult(staged);  // a file that arrived without it would count as the user's
  fs::rename(staged, target, error);
  if (error && !old.empty()) fs::remove(old, ignored);
  if (error == std::errc::cross_device_link) return false;
  if (error) throw std::system_error(error);
  steps_.push_back({target, old, &keeper});
  return true;
}

void FileMover::MoveToOtherDisk(const FileMove& move) {
  const fs::path folder = fs::absolute(move.target).parent_path();
  const auto [entry, is_new] = on_other_disks_.try_emplace(folder, folder);
  StagingFolder& near = entry->second;
  if (is_new) near.RemoveAbandonedNeighbours();
  const fs::path copy = near.path() / move.target.filename();
  WriteNewFile(copy, ReadFile(move.staged));
  if (!Rename({copy, move.target, move.is_result}, near))
    throw Failure(move.target.string() + ": can't be written: it is mounted by itself. Mount its folder instead");
}

}  // namespace

StagingFolder::StagingFolder(const fs::path& folder) {
  try {
    folder_ = MakeHiddenFolder(folder);
    hidden_ = GetSafePath(folder_.Get());
    path_ = hidden_ / kNewFiles / "trimwell-target";
    fs::create_directories(path_);
  } catch (const std::system_error& error) {
    if (folder_) Remove();
    throw Failure(folder.string() + ": nothing can be saved there: " + SystemReason(error.code()));
  }
}

StagingFolder::~StagingFolder() { Remove(); }

void StagingFolder::Remove() const {
  std::error_code ignored;
  keeps_old_files_ ? void(fs::remove_all(hidden_ / kNewFiles, ignored)) : RemoveHiddenFolder(folder_.Get());
}

std::vector<fs::path> StagingFolder::ListFiles() const {
  std::vector<fs::path> files = ListFilesBelow(hidden_ / kNewFiles);
  for (fs::path& file : files) file = file.lexically_relative(path_);
  std::sort(files.begin(), files.end());
  return files;
}

fs::path StagingFolder::GetPlaceForOld(const fs::path& staged) const {
  return hidden_ / kOldFiles / staged.lexically_normal().lexically_relative((hidden_ / kNewFiles).lexically_normal());
}

fs::path StagingFolder::KeepOldFiles() {
  std::error_code ignored;
  if (!std::exchange(keeps_old_files_, true)) fs::remove(hidden_ / kMarker, ignored);
  return GetRealPath(hidden_) / kOldFiles;
}

void StagingFolder::RemoveAbandonedNeighbours() const {
  std::error_code error;  // what can't be tidied is no reason to save nothing
  for (fs::directory_iterator entry(GetRealPath(hidden_).parent_path(), error), end; !error && entry != end;
       entry.increment(error)) {
    const std::string name = entry->path().filename();
    if (!name.starts_with(kHiddenPrefix)) continue;
    const Descriptor hidden = OpenFolder(entry->path());
    if (hidden && IsAbandoned(hidden.Get(), folder_.Get())) RemoveHiddenFolder(hidden.Get());
  }
}

fs::path FollowLink(const fs::path& path) {
  std::error_code unreachable;  // writing says why
  if (!fs::is_symlink(path, unreachable)) return path;
  const fs::path target = path.parent_path() / fs::read_symlink(path, unreachable);
  const fs::path place = fs::weakly_canonical(target, unreachable);
  return unreachable ? target : place;
}

void MoveFiles(StagingFolder& staging, std::span<const FileMove> moves) {
  FileMover mover(staging);
  try {
    for (const FileMove& move : moves) mover.Move(move);
  } catch (const Failure& failure) {
    std::string places;
    for (const fs::path& folder : mover.MoveBack()) places += (places.empty() ? "" : " and ") + folder.string();
    if (places.empty()) throw;
    throw Failure(std::string(failure.what()) + ". Files that were replaced before can't be put back: they are in " +
                  places);
  }
  mover.Keep();
}

void WriteFile(const fs::path& path, std::span<const uint8_t> bytes) {
  const fs::path target = FollowLink(path);
  const fs::path folder = fs::absolute(target).parent_path();
  StagingFolder staging(folder);
  staging.RemoveAbandonedNeighbours();
  const FileMove move{staging.path() / target.filename(), target};
  try {
    WriteNewFile(move.staged, bytes);
  } catch (const std::system_error& error) {
    throw Failure(path.string() + ": can't be written: " + SystemReason(error.code()));
  }
  MoveFiles(staging, {&move, 1});
}
