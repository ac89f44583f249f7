#include "platform/memory.h"

#include <pthread.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <memory>
#include <new>
#include <string>
#include <thread>

namespace platform {
namespace {

// From here on it is none: Linux used to write the highest number that is a multiple of its pages.
constexpr uint64_t kNoLimit = INT64_MAX / 65536 * 65536;

uint64_t Subtract(uint64_t from, uint64_t number) { return from - std::min(from, number); }

// One of the system's tables: rows of a name and a number. Some files hold nothing but a number, which has no name.
// The system makes a table anew each time that it is opened, which would be a tenth of the time of a small export.
class SystemTable {
 public:
  explicit SystemTable(const std::string& file) {
    std::string rows;
    std::getline(std::ifstream(file), rows, '\0');
    rows_ += rows;
  }

  // The name comes with the sign behind it.
  uint64_t Get(const std::string& name, uint64_t otherwise) const {
    const size_t row = rows_.find('\n' + name);
    uint64_t number;
    const bool is_there = row < rows_.size() && std::sscanf(&rows_[row + 1 + name.size()], "%lu", &number) == 1;
    return is_there ? number : otherwise;
  }

 private:
  std::string rows_ = "\n";
};

uint64_t ReadNumber(const std::string& file, uint64_t otherwise) { return SystemTable(file).Get("", otherwise); }

// What a group of processes may still take. The system's caches count as its own, too, but are given back at any time.
uint64_t GetRoomInGroup(const std::string& folder, uint64_t free_swap) {
  const uint64_t most = ReadNumber(folder + "/memory.max", kNoLimit);
  if (most >= kNoLimit) return kNoLimit;
  const SystemTable table(folder + "/memory.stat");
  const uint64_t used = table.Get("active_anon ", 0) + table.Get("inactive_anon ", 0);
  const uint64_t most_swap = ReadNumber(folder + "/memory.swap.max", kNoLimit);
  const uint64_t swap = Subtract(most_swap, ReadNumber(folder + "/memory.swap.current", 0));
  return Subtract(most, used) + std::min(swap, free_swap);
}

// Linux had other files before, and one limit for memory and swap together.
uint64_t GetRoomInOldGroup(const std::string& folder, uint64_t free_swap) {
  const uint64_t most = ReadNumber(folder + "/memory.limit_in_bytes", kNoLimit);
  if (most >= kNoLimit) return kNoLimit;
  const SystemTable table(folder + "/memory.stat");
  const uint64_t used = table.Get("total_active_anon ", 0) + table.Get("total_inactive_anon ", 0);
  const uint64_t most_swap = Subtract(ReadNumber(folder + "/memory.memsw.limit_in_bytes", kNoLimit), most);
  const uint64_t swap = Subtract(most_swap, table.Get("total_swap ", 0));
  return Subtract(most, used) + std::min(swap, free_swap);
}

// What is left by a group and all those above it.
uint64_t GetRoomUpFrom(const std::filesystem::path& group, const std::string& groups, uint64_t free_swap) {
  const uint64_t room = std::min(GetRoomInGroup(groups + group.native(), free_swap),
                                 GetRoomInOldGroup(groups + "/memory" + group.native(), free_swap));
  const std::filesystem::path above = group.parent_path();
  return above == group ? room : std::min(room, GetRoomUpFrom(above, groups, free_swap));
}

// A container is such a group. It may see itself as the top.
uint64_t GetRoomInAllGroups(const std::string& groups, uint64_t free_swap) {
  uint64_t room = kNoLimit;
  std::ifstream table("/proc/self/cgroup");
  for (std::string name; std::getline(table, name);)
    if (name.starts_with("0::") || name.find(":memory:") != std::string::npos)
      room = std::min(room, GetRoomUpFrom(name.substr(name.find('/')), groups, free_swap));
  return room;
}

// ZFS has a cache of its own. The system doesn't count it as available, though it, too, is given back at any time.
uint64_t GetCacheOfZFS() {
  const SystemTable table("/proc/spl/kstat/zfs/arcstats");  // with a type between name and number
  const auto get = [&](std::string name) { return table.Get(name.append(32 - name.size(), ' ') + '4', 0); };
  return Subtract(get("size"), get("c_min"));
}

size_t GetStackSize() {
  pthread_attr_t attributes;
  size_t size = 0;
  if (pthread_getattr_default_np(&attributes) != 0) return size;
  pthread_attr_getstacksize(&attributes, &size);
  pthread_attr_destroy(&attributes);
  return size;
}

// What this process was promised and hasn't used so far. The stacks of its threads don't count: they stay nearly empty.
// Threads with smaller stacks than usual make it negative.
int64_t CountUntouchedBytes() {
  const SystemTable status("/proc/self/status");
  const uint64_t stacks = (status.Get("Threads:", 1) - 1) * GetStackSize();
  const uint64_t used = status.Get("RssAnon:", status.Get("VmRSS:", 0)) + status.Get("VmSwap:", 0);
  return int64_t(status.Get("VmData:", 0) * 1024) - int64_t(used * 1024 + stacks);
}

// Sanitisers, too, are promised much before the program begins.
int64_t untouched_before = CountUntouchedBytes();
std::atomic<int64_t> promised_since = 0;  // to us

size_t CountMappedBytes(size_t size) { return (size + kLargePage - 1) / kLargePage * kLargePage; }

}  // namespace

uint64_t GetAvailableMemory(const std::string& groups) {
  const SystemTable table("/proc/meminfo");
  const uint64_t swap = table.Get("SwapFree:", 0) * 1024;
  const uint64_t memory = table.Get("MemAvailable:", kNoLimit / 1024) * 1024 + GetCacheOfZFS();
  return std::min(memory + swap, GetRoomInAllGroups(groups, swap));
}

int GetThreadCount() {
  constexpr uint64_t kForEach = 16 << 20;
  static const auto count =
      int(std::clamp<uint64_t>(GetAvailableMemory() / kForEach, 1, std::max(1u, std::thread::hardware_concurrency())));
  return count;
}

void DisregardUntouchedMemory() {
  untouched_before = CountUntouchedBytes();
  promised_since = 0;
}

// A look takes longer than most blocks are worth, so an eighth of what is there can be taken before the next one, but
// only within a second: other programs take memory, too.
bool IsMemoryThere(size_t promised, size_t left_over) {
  static std::atomic<int64_t> plenty = 0, last_look = 0;
  const int64_t now = std::time(nullptr);
  promised_since += int64_t(promised);
  if ((plenty -= int64_t(promised)) >= 0 && last_look == now) return true;
  last_look = now;
  // What is more than we have asked for was promised to the editor.
  const int64_t untouched = std::clamp<int64_t>(CountUntouchedBytes() - untouched_before, 0, promised_since);
  const uint64_t needed = uint64_t(untouched) + left_over;
  const uint64_t available = GetAvailableMemory();
  plenty = int64_t(Subtract(available, needed) / 8);
  return needed <= available;
}

void RequireMemory(size_t bytes) {
  void* const block = AllocateCleared(bytes);
  if (!block) throw std::bad_alloc();
  FreeCleared(block, bytes);
}

// Large blocks come from the system itself: calloc would clear memory that it uses again at once, and on one thread.
void* AllocateCleared(size_t size) {
  if (size > PTRDIFF_MAX) return nullptr;
  if (size < kLargePage) {
    void* const block = std::calloc(1, size);
    // A long animation takes thousands of small pieces.
    if (!block || size < kWorthAsking / 8 || IsMemoryThere(size)) return block;
    std::free(block);
    return nullptr;
  }
  const size_t kept = CountMappedBytes(size);
  size_t room = kept + kLargePage;
  void* const whole = mmap(nullptr, room, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (whole == MAP_FAILED) return nullptr;
  void* block = whole;
  std::align(kLargePage, kept, block, room);
  if (block != whole) munmap(whole, kept + kLargePage - room);
  munmap(static_cast<char*>(block) + kept, room - kept);
  madvise(block, CountLargePageBytes(size), MADV_HUGEPAGE);  // only advice
  if (IsMemoryThere(size)) return block;
  FreeCleared(block, size);
  return nullptr;
}

void FreeCleared(void* block, size_t size) {
  size < kLargePage ? std::free(block) : void(munmap(block, CountMappedBytes(size)));
}

}  // namespace platform
