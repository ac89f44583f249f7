#include "platform/memory.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <string>

namespace platform {

uint64_t GetAvailableMemory() {
  std::ifstream table("/proc/meminfo");
  uint64_t kilobytes = 0;
  for (std::string word; table >> word;)
    if (word == "MemAvailable:" && table >> kilobytes) return kilobytes * 1024;
  return uint64_t(sysconf(_SC_AVPHYS_PAGES)) * uint64_t(sysconf(_SC_PAGESIZE));  // without the caches that could go
}

// A large block is moved up to the start of a large page, and the address to free stands just before it.
void* AllocateCleared(size_t size) {
  if (size < kLargePage) return std::calloc(1, size);
  if (size > PTRDIFF_MAX) return nullptr;
  const size_t in_large_pages = CountLargePageBytes(size), used = std::max(size, in_large_pages);
  size_t room = used + kLargePage;
  void** const whole = static_cast<void**>(std::calloc(1, sizeof(void*) + room));
  if (!whole) return nullptr;
  void* block = whole + 1;
  std::align(kLargePage, used, block, room);
  static_cast<void**>(block)[-1] = whole;
  madvise(block, in_large_pages, MADV_HUGEPAGE);  // only advice
  return block;
}

void FreeCleared(void* block, size_t size) { std::free(size < kLargePage ? block : static_cast<void**>(block)[-1]); }

}  // namespace platform
