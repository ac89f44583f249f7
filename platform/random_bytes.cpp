#include "platform/random_bytes.h"

#include <sys/random.h>

#include <cerrno>
#include <system_error>

namespace platform {

void FillRandom(std::span<uint8_t> bytes) {
  while (!bytes.empty()) {
    ssize_t count = getrandom(bytes.data(), bytes.size(), 0);
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) throw std::system_error(errno, std::generic_category(), "no random bytes");
    bytes = bytes.subspan(size_t(count));
  }
}

}  // namespace platform
