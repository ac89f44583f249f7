// Blocks of memory that are reached through a master pointer, as clients of the suites expect them. They never move.
#pragma once

#include <cstdint>
#include <memory>

using BlockHandle = void* const*;

BlockHandle NewBlockHandle(uint32_t size);    // null without memory; the bytes are not set
void DisposeBlockHandle(BlockHandle handle);  // null is ignored

struct FreeBlock {
  void operator()(BlockHandle handle) const { DisposeBlockHandle(handle); }
};

// A block that frees itself; throws std::bad_alloc.
std::unique_ptr<void* const, FreeBlock> AllocateBlock(uint32_t size);
