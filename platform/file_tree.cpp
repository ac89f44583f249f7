#include "platform/file_tree.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <linux/magic.h>
#include <sys/statfs.h>
#include <sys/sysmacros.h>
#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <system_error>

namespace platform {

namespace {

void Check(int result) {
  if (result < 0) throw std::system_error(errno, std::generic_category());
}

int64_t ToNanoseconds(const auto& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; }

struct stat GetStatus(const std::filesystem::path& path) {
  struct stat status;
  Check(stat(path.c_str(), &status));
  return status;
}

// The kernel says so of the whole disk, which stands above its partitions.
bool IsRemovable(dev_t device) {
  const std::string folder = "/sys/dev/block/" + std::to_string(major(device)) + ':' + std::to_string(minor(device));
  return std::ifstream(folder + "/removable").get() == '1' || std::ifstream(folder + "/../removable").get() == '1';
}

}  // namespace

EntryInfo GetEntryInfo(const std::string& path) {
  struct statx birth = {};  // systems before Linux 4.11 and some containers lack the call
  // Without the flag a network disk that ignores case tells the past of a file that was written under another name.
  statx(AT_FDCWD, path.c_str(), AT_STATX_FORCE_SYNC, STATX_BASIC_STATS | STATX_BTIME, &birth);
  const struct stat status = GetStatus(path);
  EntryInfo info;
  info.is_folder = S_ISDIR(status.st_mode);
  info.writable = (status.st_mode & 0222) != 0 && access(path.c_str(), W_OK) == 0;
  info.size = uint64_t(status.st_size);
  info.modified_nanoseconds = ToNanoseconds(status.st_mtim);
  info.created_nanoseconds = birth.stx_mask & STATX_BTIME ? ToNanoseconds(birth.stx_btime) : info.modified_nanoseconds;
  return info;
}

void SetModificationTime(const std::string& path, int64_t nanoseconds) {
  constexpr int64_t kSecond = 1'000'000'000;
  const int64_t rest = (nanoseconds % kSecond + kSecond) % kSecond;
  const timespec times[] = {{0, UTIME_OMIT}, {(nanoseconds - rest) / kSecond, rest}};
  Check(utimensat(AT_FDCWD, path.c_str(), times, 0));
}

void ExchangeEntries(const std::string& a, const std::string& b, const std::string& spare) {
  if (renameat2(AT_FDCWD, a.c_str(), AT_FDCWD, b.c_str(), RENAME_EXCHANGE) == 0) return;
  if (errno != EINVAL && errno != ENOSYS) Check(-1);
  const std::string* const moves[][2] = {{&a, &spare}, {&b, &a}, {&spare, &b}};
  for (size_t done = 0; done < std::size(moves); ++done) {
    if (rename(moves[done][0]->c_str(), moves[done][1]->c_str()) == 0) continue;
    const int error = errno;
    // Stops where a move can't be undone: the next one would replace a file.
    while (done-- > 0 && rename(moves[done][1]->c_str(), moves[done][0]->c_str()) == 0) {
    }
    throw std::system_error(error, std::generic_category());
  }
}

std::string GetMountPoint(const std::string& path) {
  namespace fs = std::filesystem;
  fs::path folder =
      fs::canonical(fs::is_directory(fs::symlink_status(path)) ? fs::path(path) : fs::path(path).parent_path());
  const dev_t device = GetStatus(folder).st_dev;
  while (folder.has_relative_path() && GetStatus(folder.parent_path()).st_dev == device) folder = folder.parent_path();
  return folder.string();
}

VolumeState GetVolumeState(const std::string& path) {
  struct statfs volume;
  Check(statfs(path.c_str(), &volume));
  const auto is_one_of = [&](std::initializer_list<int64_t> types) {
    return std::ranges::count(types, volume.f_type) > 0;
  };
  constexpr int64_t kCIFS = 0xFF534D42, kSMB2 = 0xFE534D42, kCeph = 0x00C36400;  // missing from older headers
  const bool is_disc = is_one_of({ISOFS_SUPER_MAGIC, UDF_SUPER_MAGIC});
  return {.total_bytes = volume.f_blocks * uint64_t(volume.f_frsize),
          .free_bytes = volume.f_bavail * uint64_t(volume.f_frsize),
          .is_remote = is_one_of({NFS_SUPER_MAGIC, SMB_SUPER_MAGIC, kCIFS, kSMB2, kCeph, AFS_FS_MAGIC, V9FS_MAGIC}),
          .is_ejectable = is_disc || IsRemovable(GetStatus(path).st_dev),
          .is_disc = is_disc};
}

uint32_t GetUserNumber() { return geteuid(); }

void MakePrivateFolder(const std::string& path) {
  if (mkdir(path.c_str(), 0700) == 0) return;
  if (errno != EEXIST) Check(-1);
  struct stat status;
  Check(lstat(path.c_str(), &status));
  bool ours = S_ISDIR(status.st_mode) && status.st_uid == geteuid() && (status.st_mode & 077) == 0;
  if (!ours) throw std::system_error(EACCES, std::generic_category());
}

}  // namespace platform
