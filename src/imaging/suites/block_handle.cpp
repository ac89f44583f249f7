/*
 * Gets the master pointer and the data it leads to from a single allocation, with the pointer at
 * the front, so that freeing the handle releases both.
 */
#include "imaging/suites/block_handle.h"

#include <cstddef>
#include <cstdlib>

#include "foundation/exceptions.h"

BlockHandle NewBlockHandle(uint32_t size) {
  // Room for the master pointer, rounded up so that the data behind it is aligned for any ordinary
  // type.
  constexpr size_t kDataOffset = alignof(std::max_align_t);
  void* block = std::malloc(kDataOffset + size);
  if (block == nullptr) return nullptr;
  auto* master = static_cast<void**>(block);
  *master = static_cast<std::byte*>(block) + kDataOffset;
  return master;
}

void DisposeBlockHandle(BlockHandle handle) { std::free(const_cast<void**>(handle)); }

std::unique_ptr<void* const, FreeBlock> AllocateBlock(uint32_t size) {
  std::unique_ptr<void* const, FreeBlock> block(NewBlockHandle(size));
  if (!block) NanoTrellis::ThrowBadAlloc();
  return block;
}
