#include "foundation/memory/block_allocator.h"

#include <atomic>
#include <new>

namespace {
std::atomic<VMBlockAllocator*> installed = nullptr;
}

// The throwing form of `new` is the one that gives large blocks large pages.
VMBlock PtrVMBlockAllocator::Allocate(size_t size) {
  try {
    return static_cast<VMBlock>(operator new(size));
  } catch (const std::bad_alloc&) {
    return nullptr;
  }
}

void PtrVMBlockAllocator::Free(VMBlock block) { operator delete(block); }

void SetVMBlockAllocator(VMBlockAllocator& allocator) {
  VMBlockAllocator* none = nullptr;
  installed.compare_exchange_strong(none, &allocator);
}

VMBlockAllocator& GetVMBlockAllocator() {
  if (!installed) {
    static VMBlockAllocator* const heap = new PtrVMBlockAllocator;  // never destroyed: pages may outlive it otherwise
    SetVMBlockAllocator(*heap);
  }
  return *installed;
}
