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

constexpr uint64_t kTooLittleToAsk = 32 << 20;
constexpr uint64_t kAlwaysThere = 256 << 20;  // the system swaps as much out, but a container's limit stands

// The number behind a word in one of the system's tables.
std::optional<uint64_t> ReadEntry(const std::string& file, std::string_view name) {
  std::ifstream table(file);
  uint64_t number;
  for (std::string word; table >> word;)
    if (word == name && table >> number) return number;
  return std::nullopt;
}

// What a group of processes may still take. The system's caches count as its own, too, but are given back at any time.
uint64_t GetRoom(const std::string& files, const std::string& limit, const std::string& prefix) {
  uint64_t most;
  if (!(std::ifstream(files + limit) >> most)) return UINT64_MAX;
  const auto active = ReadEntry(files + "stat", prefix + "active_anon");
  const auto inactive = ReadEntry(files + "stat", prefix + "inactive_anon");
  return most - std::min(most, active.value_or(0) + inactive.value_or(0));
}

// Linux had other files before.
uint64_t GetRoomInGroup(const std::string& folder) {
  return std::min(GetRoom(folder + "/memory.", "max", ""),
                  GetRoom(folder + "/memory/memory.", "limit_in_bytes", "total_"));
}

// A container is such a group; those above it count, too.
uint64_t GetRoomInAllGroups(const std::string& groups) {
  constexpr std::string_view kOwnGroup = "0::";
  std::ifstream table("/proc/self/cgroup");
  std::string name;
  while (std::getline(table, name) && !name.starts_with(kOwnGroup)) continue;
  uint64_t room = GetRoomInGroup(groups);
  if (!table) return room;
  name.erase(0, kOwnGroup.size());
  for (; !name.empty(); name.erase(name.rfind('/'))) room = std::min(room, GetRoomInGroup(groups + name));
  return room;
}

size_t CountMappedBytes(size_t size) { return (size + kLargePage - 1) / kLargePage * kLargePage; }

}  // namespace

uint64_t GetAvailableMemory(const std::string& groups) {
  const std::optional<uint64_t> kilobytes = ReadEntry("/proc/meminfo", "MemAvailable:");
  const uint64_t free = uint64_t(sysconf(_SC_AVPHYS_PAGES)) * uint64_t(sysconf(_SC_PAGESIZE));  // without the caches
  return std::min(std::max(kAlwaysThere, kilobytes ? *kilobytes * 1024 : free), GetRoomInAllGroups(groups));
}

void RequireMemory(uint64_t bytes) {
  if (bytes > kTooLittleToAsk && bytes > GetAvailableMemory()) throw std::bad_alloc();
}

void MemoryDemand::Add(uint64_t bytes) {
  bytes_ += bytes;
  if (bytes_ > available_) throw std::bad_alloc();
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
