#pragma once

#include <cstdint>

// Rounded down, and exact for every value.
constexpr uint32_t SquareRoot64(uint64_t value) {
  uint32_t root = 0;
  for (uint32_t bit = 1u << 31; bit != 0; bit >>= 1) {
    const uint64_t trial = root | bit;
    if (trial * trial <= value) root |= bit;
  }
  return root;
}
