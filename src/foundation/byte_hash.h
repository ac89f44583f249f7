#pragma once

#include <cstdint>
#include <string_view>

// Turns a name into a number, the same on every machine: seeds of random numbers are made with it.
constexpr uint32_t HashBytes(std::string_view bytes) {
  uint32_t hash = 0;
  for (char byte : bytes) {
    hash = uint8_t(byte) * 314'159u + hash + ((hash >> 1) ^ hash);
    hash %= 516'595'003u;
  }
  return hash;
}
