#include "platform/memory.h"

#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>
#include <fstream>
#include <memory>
#include <new>
#include <string>

namespace platform {
namespace {

constexpr uint64_t kAlwaysThere = 256 << 20;

size_t CountMappedBytes(size_t size) { return (size + kLargePage - 1) / kLargePage * kLargePage; }

}  // namespace

uint64_t GetAvailableMemory() {
  std::ifstream table("/proc/meminfo");
  uint64_t kilobytes = 0;
  for (std::string word; table >> word;)
    if (word == "MemAvailable:" && table >> kilobytes) return kilobytes * 1024;
  return uint64_t(sysconf(_SC_AVPHYS_PAGES)) * uint64_t(sysconf(_SC_PAGESIZE));  // without the caches that could go
}

void RequireMemory(uint64_t bytes) {
  if (bytes > kAlwaysThere && bytes > GetAvailableMemory()) throw std::bad_alloc();
}

void MemoryDemand::Add(uint64_t bytes) {
  bytes_ += bytes;
  if (bytes_ > kAlwaysThere && bytes_ > available_) throw std::bad_alloc();
}

// Large blocks come from the system itself: calloc would clear memory that it uses again at once, and on one thread.
void* AllocateCleared(size_t size) {
  if (size < kLargePage) return std::calloc(1, size);
  if (size > PTRDIFF_MAX) return nullptr;
  const size_t kept = CountMappedBytes(size);
  size_t room = kept + kLargePage;
  void* const whole = mmap(nullptr, room, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (whole == MAP_FAILED) return nullptr;
  void* block = whole;
  std::align(kLargePage, kept, block, room);
  if (block != whole) munmap(whole, kept + kLargePage - room);
  munmap(static_cast<char*>(block) + kept, room - kept);
  madvise(block, CountLargePageBytes(size), MADV_HUGEPAGE);  // only advice
  return block;
}

void FreeCleared(void* block, size_t size) {
  size < kLargePage ? std::free(block) : void(munmap(block, CountMappedBytes(size)));
}

}  // namespace platform
