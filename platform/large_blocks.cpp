// Gives large blocks of memory large pages. A picture is some ten thousand pages of the usual size, and the system
// takes longer to hand them over one by one than we take to work on the pixels.
//
// This replaces `new` for the module that it is linked into; the plug-in keeps it to itself. All memory is that of
// malloc, so that modules with another `new` may free it.
#include <sys/mman.h>

#include <algorithm>
#include <cstddef>
#include <cstdlib>
#include <new>

#include "platform/memory.h"

namespace {

using platform::kLargePage;
using platform::kWorthAsking;

// Some allocators take only whole multiples of the alignment.
void* AllocateAligned(size_t alignment, size_t size) {
  return std::aligned_alloc(alignment, (size + alignment - 1) / alignment * alignment);
}

void* Allocate(size_t size, size_t alignment) {
  if (size > PTRDIFF_MAX) return nullptr;  // or it would be rounded up to nothing
  const size_t in_large_pages = platform::CountLargePageBytes(size);
  if (in_large_pages > 0) alignment = std::max(alignment, kLargePage);
  void* const block = AllocateAligned(alignment, std::max(size, in_large_pages));
  if (!block) return nullptr;
  if (in_large_pages > 0) madvise(block, in_large_pages, MADV_HUGEPAGE);  // only advice: all works as well without it
  if (size < kWorthAsking || platform::IsMemoryThere(size)) return block;
  std::free(block);
  return nullptr;
}

void* RequireMemory(void* block) {
  if (!block) throw std::bad_alloc();
  return block;
}

}  // namespace

void* operator new(size_t size) {
  return RequireMemory(size < kWorthAsking ? std::malloc(size == 0 ? 1 : size)
                                           : Allocate(size, alignof(std::max_align_t)));
}
void* operator new(size_t size, std::align_val_t alignment) {
  return RequireMemory(Allocate(size == 0 ? 1 : size, size_t(alignment)));
}

void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }
void operator delete(void* block, std::align_val_t) noexcept { std::free(block); }
void operator delete(void* block, size_t, std::align_val_t) noexcept { std::free(block); }
