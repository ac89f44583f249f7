#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <string>

namespace platform {

inline constexpr size_t kLargePage = 2 << 20;  // bytes

// Bytes that this program can have without the system swapping much, or ending it for taking more than its
// container has.
uint64_t GetAvailableMemory(const std::string& groups = "/sys/fs/cgroup");

// Throws std::bad_alloc when the computer hasn't that much left: the system promises it all the same, and ends programs
// when it is used.
void RequireMemory(uint64_t bytes);

// The same for many pieces that are held together: each may be small enough, and all of them too much.
class MemoryDemand {
 public:
  void Add(uint64_t bytes);
  void GiveBack(uint64_t bytes) { bytes_ -= bytes; }

 private:
  uint64_t available_ = GetAvailableMemory();
  uint64_t bytes_ = 0;
};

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
