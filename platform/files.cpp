#include "platform/files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <system_error>
#include <tuple>

#include "platform/text/text_cutting.h"

namespace platform {

namespace {

[[noreturn]] void ThrowErrno(int error = errno) { throw std::system_error(error, std::generic_category()); }

// Repeats a call that a signal interrupted.
template <class Call>
auto Check(Call call) {
  auto result = call();
  while (result < 0 && errno == EINTR) result = call();
  if (result < 0) ThrowErrno();
  return result;
}

// Opening a named pipe or a device may wait for ever, and neither has places to read at.
const std::string& RefuseStreams(const std::string& path) {
  struct stat status;
  if (stat(path.c_str(), &status) == 0 && !S_ISREG(status.st_mode) && !S_ISDIR(status.st_mode)) ThrowErrno(ESPIPE);
  return path;
}

// The list of further people who may use a file, and what file managers keep beside it: comments and tags. Disks that
// know neither refuse.
void CopyAttributes(const std::string& from, int to) {
  constexpr size_t kMost = 1 << 16;  // of names, and of a value: the system allows no more
  constexpr char kAccessList[] = "system.posix_acl_access";
  fremovexattr(to, kAccessList);  // a folder may hand one to all new files
  std::string names(kMost, 0), value(kMost, 0);
  names.resize(size_t(std::max<ssize_t>(0, listxattr(from.c_str(), names.data(), names.size()))));
  for (std::string_view rest = names; !rest.empty();) {
    const std::string name(TakeUpTo(rest, 0));
    if (name != kAccessList && !name.starts_with("user.")) continue;
    const ssize_t length = getxattr(from.c_str(), name.c_str(), value.data(), value.size());
    if (length >= 0) fsetxattr(to, name.c_str(), value.data(), size_t(length), 0);
  }
}

}  // namespace

File::File(const std::string& path, int flags)
    : descriptor_(Check([&] { return open(path.c_str(), flags | O_CLOEXEC, 0666); })) {
  // Some file systems know no locks; writing goes on there without one.
  if ((flags & O_ACCMODE) == O_RDWR && flock(descriptor_.Get(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
    ThrowErrno(EBUSY);
}

File::File(const std::string& path, Use use) : File(RefuseStreams(path), use == Use::kWriting ? O_RDWR : O_RDONLY) {}

File File::Create(const std::string& path) { return File(path, O_RDWR | O_CREAT | O_EXCL); }

uint64_t File::GetLength() const {
  struct stat status;
  Check([&] { return fstat(descriptor_.Get(), &status); });
  return status.st_size;
}

void File::SetLength(uint64_t length) {
  Check([&] { return ftruncate(descriptor_.Get(), length); });
}

size_t File::ReadAt(uint64_t offset, std::span<uint8_t> destination) const {
  size_t done = 0;
  while (done < destination.size()) {
    std::span rest = destination.subspan(done);
    size_t count = Check([&] { return pread(descriptor_.Get(), rest.data(), rest.size(), offset + done); });
    if (count == 0) break;
    done += count;
  }
  return done;
}

void File::WriteAt(uint64_t offset, std::span<const uint8_t> source) {
  while (!source.empty()) {
    size_t count = Check([&] { return pwrite(descriptor_.Get(), source.data(), source.size(), offset); });
    if (count == 0) ThrowErrno(ENOSPC);
    source = source.subspan(count);
    offset += count;
  }
}

void File::SetMode(uint32_t mode) {
  Check([&] { return fchmod(descriptor_.Get(), mode); });
}

void File::TakeAttributes(const std::string& replaced) {
  struct stat old, folder, own;
  CopyAttributes(replaced, descriptor_.Get());  // first: the mode limits what an access list gives
  Check([&] { return stat(replaced.c_str(), &old); });
  Check([&] { return stat((std::filesystem::path(replaced).parent_path() / ".").c_str(), &folder); });
  // Only the system's administrator may give a file away; others can keep its group.
  if (fchown(descriptor_.Get(), old.st_uid, old.st_gid) != 0)
    std::ignore = fchown(descriptor_.Get(), uid_t(-1), old.st_gid);
  Check([&] { return fstat(descriptor_.Get(), &own); });
  // Somebody else has chosen these bits. With setuid among them, whoever may write to the file acts as its new owner.
  mode_t mode = old.st_mode & (S_IRWXU | S_IRWXG | S_IRWXO);
  const mode_t writers = folder.st_mode & S_ISVTX ? 0 : folder.st_mode & (S_IWGRP | S_IWOTH);
  if (own.st_uid != old.st_uid) mode &= ~(S_IWGRP | S_IWOTH) | writers;
  // To the old file the members of another group were others.
  if (own.st_gid != old.st_gid) mode &= ~S_IRWXG | (mode & S_IRWXO) << 3;
  if ((own.st_mode & 07777) != mode) SetMode(mode);  // some network disks know no modes, and refuse even their own
}

void File::Sync() {
  Check([&] {
    const int result = fsync(descriptor_.Get());
    return result != 0 && errno == EINVAL ? 0 : result;  // pipes and some remote file systems can't
  });
}

}  // namespace platform
