#include "platform/memory.h"

#include <unistd.h>

#include <fstream>
#include <string>

namespace platform {

uint64_t GetAvailableMemory() {
  std::ifstream table("/proc/meminfo");
  uint64_t kilobytes = 0;
  for (std::string word; table >> word;)
    if (word == "MemAvailable:" && table >> kilobytes) return kilobytes * 1024;
  return uint64_t(sysconf(_SC_AVPHYS_PAGES)) * uint64_t(sysconf(_SC_PAGESIZE));  // without the caches that could go
}

}  // namespace platform
