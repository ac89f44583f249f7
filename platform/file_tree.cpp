#include "platform/file_tree.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>

namespace platform {

namespace {

void Check(int result) {
  if (result < 0) throw std::system_error(errno, std::generic_category());
}

int64_t ToNanoseconds(const statx_timestamp& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; }

}  // namespace

EntryInfo GetEntryInfo(const std::string& path) {
  struct statx status;
  Check(statx(AT_FDCWD, path.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status));
  EntryInfo info;
  info.is_folder = S_ISDIR(status.stx_mode);
  info.mode = status.stx_mode & 07777;
  info.writable = (info.mode & 0222) != 0 && access(path.c_str(), W_OK) == 0;
  info.size = status.stx_size;
  info.modified_nanoseconds = ToNanoseconds(status.stx_mtime);
  info.created_nanoseconds =
      status.stx_mask & STATX_BTIME ? ToNanoseconds(status.stx_btime) : info.modified_nanoseconds;
  return info;
}

void MakePrivateFolder(const std::string& path) {
  if (mkdir(path.c_str(), 0700) == 0) return;
  if (errno != EEXIST) Check(-1);
  struct stat status;
  Check(lstat(path.c_str(), &status));
  bool ours = S_ISDIR(status.st_mode) && status.st_uid == geteuid() && (status.st_mode & 077) == 0;
  if (!ours) throw std::system_error(EACCES, std::generic_category());
}

}  // namespace platform
