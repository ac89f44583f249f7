#pragma once

#include <cstdint>

namespace platform {

// Bytes that programs can have without the system swapping.
uint64_t GetAvailableMemory();

}  // namespace platform
