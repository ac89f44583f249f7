#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <string>

namespace platform {

inline constexpr size_t kLargePage = 2 << 20;    // bytes
inline constexpr size_t kWorthAsking = 1 << 17;  // smaller blocks come out of what is left for them

// Bytes that this program can have before the system ends it for taking more than there is, or than its container has.
uint64_t GetAvailableMemory(const std::string& groups = "/sys/fs/cgroup");

// Threads to share work among: as many as there are processors, but fewer where memory is short, since each takes some.
int GetThreadCount();

// The system promises more memory than it has, and ends programs when they use it. This tells whether there is enough
// for all that this program was promised, with the block of so many bytes that it has just got, and some left over for
// small ones. `new` and AllocateCleared ask for each large block; ask for those that a library makes.
bool IsMemoryThere(size_t promised, size_t left_over = 4 << 20);

// The editor that calls a plug-in may be promised much that it never uses: from here on only what we ask for counts.
void DisregardUntouchedMemory();

// Throws std::bad_alloc when there aren't so many bytes: before they are taken in many pieces, or by a library.
void RequireMemory(size_t bytes);

// How much of a block that starts with a large page lies in large pages. What is left at its end gets one of its own
// when it nearly fills it, or when the block is so large that the rest of the page doesn't matter.
constexpr size_t CountLargePageBytes(size_t size) {
  const size_t whole = size / kLargePage * kLargePage, wasted = whole + kLargePage - size;
  return wasted <= size / 8 ? whole + kLargePage : whole;
}

// Like calloc: the system clears a large block as it is first used. It does so in large pages, which are far fewer.
void* AllocateCleared(size_t size);
void FreeCleared(void* block, size_t size);

// For vectors of numbers that begin as 0 and never grow. The system hands out large blocks cleared, page by page as
// they are first used, so that no thread has to wait for all of them.
template <class T>
struct ClearedAllocator {
  using value_type = T;

  T* allocate(size_t count) {
    if (void* block = AllocateCleared(count * sizeof(T))) return static_cast<T*>(block);
    throw std::bad_alloc();
  }
  void deallocate(T* block, size_t count) { FreeCleared(block, count * sizeof(T)); }
  void construct(T*) {}

  friend bool operator==(const ClearedAllocator&, const ClearedAllocator&) = default;
};

}  // namespace platform
