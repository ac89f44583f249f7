#include "host/file_bytes.h"

#include <algorithm>
#include <cerrno>
#include <future>
#include <system_error>
#include <vector>

#include "platform/files.h"
#include "platform/lookup.h"

namespace fs = std::filesystem;
using platform::File;

std::string SystemReason(const std::error_code& error) {
  constexpr std::pair<int, const char*> kReasons[] = {
      {ENOENT, "there is no such file"},
      {EACCES, "access is denied"},
      {EPERM, "access is denied"},
      {EISDIR, "it is a folder"},
      {ESPIPE, "it is a pipe or a device, not a file"},
      {ENOTDIR, "a file is in the way"},
      {ENAMETOOLONG, "the name is too long"},
      {ELOOP, "its links lead round in a circle"},
      {ENOSPC, "the disk is full"},
      {EDQUOT, "the disk is full"},
      {EROFS, "the disk can't be written to"},
  };
  const char* reason = platform::LookUp(kReasons, error.value());
  return reason == nullptr ? error.message() : reason;
}

std::string DescribeFailure(const std::exception& failure) {
  const auto* of_disk = dynamic_cast<const fs::filesystem_error*>(&failure);
  return of_disk == nullptr ? failure.what() : of_disk->path1().string() + ": " + SystemReason(of_disk->code());
}

Bytes ReadFile(const fs::path& path, uint64_t most) {
  try {
    const File file(path, File::Use::kReading);
    const uint64_t length = std::min(file.GetLength(), most);
    Bytes bytes(length);
    // Four cores copy a large file in two thirds of the time that one needs.
    const size_t part = std::max<size_t>(length / 4 + 1, 4 << 20);
    const auto read = [&](size_t from) {
      return file.ReadAt(from, std::span(bytes).subspan(from, std::min(part, length - from)));
    };
    std::vector<std::future<size_t>> others;
    for (size_t from = part; from < length; from += part)
      others.push_back(std::async(std::launch::async | std::launch::deferred, read, from));
    size_t count = read(0);
    for (std::future<size_t>& other : others) count += other.get();
    bytes.resize(count);
    return bytes;
  } catch (const std::system_error& error) {
    throw Failure(path.string() + ": can't be read: " + SystemReason(error.code()));
  }
}
