#pragma once

#include <cstdint>
#include <span>

namespace platform {

// Fills `bytes` with bytes from the system that nobody can foretell. Throws std::system_error when there are none.
void FillRandom(std::span<uint8_t> bytes);

}  // namespace platform
