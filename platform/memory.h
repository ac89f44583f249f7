#pragma once

#include <cstddef>
#include <cstdint>

namespace platform {

// Bytes that programs can have without the system swapping.
uint64_t GetAvailableMemory();

// As calloc: the system clears a large block as it is first used. It does so in large pages, which are far fewer.
void* AllocateCleared(size_t count, size_t size);

}  // namespace platform
