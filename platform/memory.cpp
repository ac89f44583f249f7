#include "platform/memory.h"

#include <sys/mman.h>
#include <unistd.h>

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

void* AllocateCleared(size_t count, size_t size) {
  void* const block = std::calloc(count, size);
  void* first_page = block;
  if (size_t rest = count * size; block && std::align(kLargePage, kLargePage, first_page, rest))
    madvise(first_page, rest / kLargePage * kLargePage, MADV_HUGEPAGE);  // only advice
  return block;
}

}  // namespace platform
