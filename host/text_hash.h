#pragma once

#include <cstdint>
#include <string_view>

// FNV-1a.
constexpr uint64_t HashText(std::string_view text) {
  uint64_t hash = 0xCBF29CE484222325;
  for (char c : text) hash = (hash ^ uint8_t(c)) * 0x100000001B3;
  return hash;
}
