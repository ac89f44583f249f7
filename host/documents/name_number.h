#pragma once

#include <cstdint>
#include <string_view>

// FNV-1a.
constexpr uint64_t HashText(std::string_view text) {
  uint64_t hash = 0xCBF29CE484222325;
  for (char c : text) hash = (hash ^ uint8_t(c)) * 0x100000001B3;
  return hash;
}

// What plug-ins know by a number, and people by a name: the same number in every run, beyond all that are counted.
constexpr int NumberOfName(std::string_view name) {
  constexpr int kFirst = 100001, kLast = 2147483646;
  return kFirst + int(HashText(name) % (kLast - kFirst + 1));
}
