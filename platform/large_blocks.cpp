// Gives large blocks of memory large pages. A picture is some ten thousand pages of the usual size, and the system
// takes longer to hand them over one by one than we take to work on the pixels.
//
// This replaces `new` for the module that it is linked into; the plug-in keeps it to itself. All memory is that of
// malloc, so that modules with another `new` may free it.
#include <sys/mman.h>

#include <cstddef>
#include <cstdlib>
#include <new>

namespace {

constexpr size_t kLargePage = 2 << 20;

void* Allocate(size_t size) {
  if (size < kLargePage / 2) return std::malloc(size);
  const size_t whole_pages = (size + kLargePage - 1) / kLargePage * kLargePage;
  if (whole_pages < size) return nullptr;
  void* const block = std::aligned_alloc(kLargePage, whole_pages);
  if (block) madvise(block, whole_pages, MADV_HUGEPAGE);  // only advice: without it everything works as well
  return block;
}

}  // namespace

void* operator new(size_t size) {
  if (void* const block = Allocate(size == 0 ? 1 : size)) return block;
  throw std::bad_alloc();
}

void operator delete(void* block) noexcept { std::free(block); }
void operator delete(void* block, size_t) noexcept { std::free(block); }
