#include "platform/memory.h"

#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <new>
#include <optional>
#include <string>

namespace platform {
namespace {

constexpr uint64_t kAlwaysThere = 256 << 20;

// The number behind a word in one of the system's tables.
std::optional<uint64_t> ReadEntry(const std::string& file, std::string_view name) {
  std::ifstream table(file);
  uint64_t number;
  for (std::string word; table >> word;)
    if (word == name && table >> number) return number;
  return std::nullopt;
}

// What a group of processes may still take. Its file cache is given back at any time.
uint64_t GetRoomInGroup(const std::string& folder) {
  uint64_t most, used;
  const bool has_limit =
      std::ifstream(folder + "/memory.max") >> most && std::ifstream(folder + "/memory.current") >> used;
  const auto active = ReadEntry(folder + "/memory.stat", "active_file");
  const auto inactive = ReadEntry(folder + "/memory.stat", "inactive_file");
  if (!has_limit || !active || !inactive) return UINT64_MAX;
  const uint64_t held = used - std::min(used, *active + *inactive);
  return most - std::min(most, held);
}

// A container is such a group; those above it count, too.
uint64_t GetRoomInAllGroups(const std::string& groups) {
  constexpr std::string_view kOwnGroup = "0::";
  std::ifstream table("/proc/self/cgroup");
  std::string name;
  while (std::getline(table, name) && !name.starts_with(kOwnGroup)) continue;
  if (!table) return UINT64_MAX;
  name.erase(0, kOwnGroup.size());
  uint64_t room = GetRoomInGroup(groups);
  for (; !name.empty(); name.erase(name.rfind('/'))) room = std::min(room, GetRoomInGroup(groups + name));
  return room;
}

size_t CountMappedBytes(size_t size) { return (size + kLargePage - 1) / kLargePage * kLargePage; }

}  // namespace

uint64_t GetAvailableMemory(const std::string& groups) {
  const std::optional<uint64_t> kilobytes = ReadEntry("/proc/meminfo", "MemAvailable:");
  const uint64_t free = uint64_t(sysconf(_SC_AVPHYS_PAGES)) * uint64_t(sysconf(_SC_PAGESIZE));  // without the caches
  return std::min(kilobytes ? *kilobytes * 1024 : free, GetRoomInAllGroups(groups));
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
