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

namespace {

constexpr size_t kLargePage = 2 << 20;

size_t RoundUp(size_t size, size_t unit) { return (size + unit - 1) / unit * unit; }

void* Allocate(size_t size, size_t alignment) {
  if (size < kLargePage / 2) return std::aligned_alloc(alignment, RoundUp(size, alignment));
  alignment = std::max(alignment, kLargePage);
  const size_t whole_pages = RoundUp(size, alignment);
  void* const block = whole_pages < size ? nullptr : std::aligned_alloc(alignment, whole_pages);
  if (block) madvise(block, whole_pages, MADV_HUGEPAGE);  // only advice: without it everything works as well
  return block;
}

void* RequireMemory(void* block) {
  if (!block) throw std::bad_alloc();
  return block;
}

}  // namespace

void* operator new(size_t size) {
  return RequireMemory(size < kLargePage / 2 ? std::malloc(size == 0 ? 1 : size) : Allocate(size, kLargePage));
}
void* operator new(size_t size, std::align_val_t alignment) {
  return RequireMemory(Allocate(size == 0 ? 1 : size, size_t(alignment)));
}

void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }
void operator delete(void* block, std::align_val_t) noexcept { std::free(block); }
void operator delete(void* block, size_t, std::align_val_t) noexcept { std::free(block); }
