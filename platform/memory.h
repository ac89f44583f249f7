#pragma once

#include <cstddef>
#include <cstdint>

namespace platform {

inline constexpr size_t kLargePage = 2 << 20;  // bytes

// Bytes that programs can have without the system swapping.
uint64_t GetAvailableMemory();

// As calloc: the system clears a large block as it is first used. It does so in large pages, which are far fewer.
void* AllocateCleared(size_t count, size_t size);

}  // namespace platform
