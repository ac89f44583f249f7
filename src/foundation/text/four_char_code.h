#pragma once

#include <cstdint>

// The number of a four-character code, first character in the most significant byte: FourCC("anm0") is 0x616E6D30.
constexpr uint32_t FourCC(const char (&code)[5]) {
  return uint32_t(uint8_t(code[0])) << 24 | uint32_t(uint8_t(code[1])) << 16 | uint32_t(uint8_t(code[2])) << 8 |
         uint32_t(uint8_t(code[3]));
}
