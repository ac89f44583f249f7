#include "host/file_bytes.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <system_error>
#include <utility>

namespace {

class File {
 public:
  explicit File(int descriptor) : descriptor_(descriptor) {}
  File(const File&) = delete;
  ~File() {
    if (descriptor_ >= 0) close(descriptor_);
  }
  operator int() const { return descriptor_; }
  int Close() { return close(std::exchange(descriptor_, -1)); }

 private:
  int descriptor_;
};

[[noreturn]] void ThrowFor(const std::filesystem::path& path, const char* what) {
  const std::string reason = SystemReason(errno);
  throw Failure(path.string() + ": " + what + ": " + reason);
}

bool WriteAll(int file, std::span<const uint8_t> bytes) {
  while (!bytes.empty()) {
    const ssize_t count = write(file, bytes.data(), bytes.size());
    if (count < 0 && errno == EINTR) continue;
    if (count <= 0) return false;
    bytes = bytes.subspan(size_t(count));
  }
  return true;
}

}  // namespace

std::string SystemReason(int error) {
  switch (error) {
    case ENOENT:
      return "there is no such file";
    case EACCES:
    case EPERM:
      return "access is denied";
    case EISDIR:
      return "it is a folder";
    case ENOSPC:
    case EDQUOT:
      return "the disk is full";
    case EROFS:
      return "the disk can't be written to";
    default:
      return std::generic_category().message(error);
  }
}

Bytes ReadFile(const std::filesystem::path& path) {
  const File file(open(path.c_str(), O_RDONLY | O_CLOEXEC));
  struct stat status;
  if (file < 0 || fstat(file, &status) != 0) ThrowFor(path, "can't be opened");
  Bytes bytes;
  size_t length = 0;
  bytes.resize(size_t(status.st_size) + 1);
  while (true) {
    const ssize_t count = read(file, bytes.data() + length, bytes.size() - length);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) ThrowFor(path, "can't be read");
    if (count == 0) break;
    length += size_t(count);
    if (length == bytes.size()) bytes.resize(length * 2);  // a pipe, or a file that grows
  }
  bytes.resize(length);
  return bytes;
}

void WriteFile(const std::filesystem::path& path, std::span<const uint8_t> bytes) {
  std::string temporary = path.string() + ".XXXXXX";
  File file(mkostemp(temporary.data(), O_CLOEXEC));
  if (file < 0) ThrowFor(path, "can't be written");
  const mode_t mask = umask(0);
  umask(mask);
  const bool written = WriteAll(file, bytes) && fchmod(file, 0666 & ~mask) == 0 && fsync(file) == 0 &&
                       file.Close() == 0 && rename(temporary.c_str(), path.c_str()) == 0;
  if (written) return;
  const int error = errno;
  unlink(temporary.c_str());
  errno = error;
  ThrowFor(path, "can't be written");
}
