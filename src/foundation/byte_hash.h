#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string>
#include <string_view>

#include "platform/text/ascii.h"

enum class HashMode { kMultiplicative, kShiftAndAdd };

// Turns a name into a number, the same on every machine: seeds of random numbers are made with it.
constexpr uint32_t HashBytes(std::string_view bytes, HashMode mode = HashMode::kMultiplicative) {
  uint32_t hash = 0;
  for (char byte : bytes) {
    hash = mode == HashMode::kShiftAndAdd ? std::rotl(hash, 5) + uint8_t(byte)
                                          : (uint8_t(byte) * 314'159u + hash + ((hash >> 1) ^ hash)) % 516'595'003u;
  }
  return hash;
}

// Without `case_sensitive` the letters A to Z count as small ones.
inline uint32_t HashText(std::string_view text, bool case_sensitive, HashMode mode) {
  return case_sensitive ? HashBytes(text, mode) : HashBytes(platform::ToLowerASCII(text), mode);
}

// Each of these two is both the hash and the equality of a hash table: for keys that are texts with a terminator, and
// for keys that are runs of `key_size` bytes.
struct CharPtrADT {
  size_t operator()(const char* key) const { return HashBytes(key, HashMode::kShiftAndAdd); }
  bool operator()(const char* a, const char* b) const { return std::strcmp(a, b) == 0; }
};

struct ByteArrayADT {
  size_t key_size;

  size_t operator()(const void* key) const {
    return HashBytes({static_cast<const char*>(key), key_size}, HashMode::kShiftAndAdd);
  }
  bool operator()(const void* a, const void* b) const { return std::memcmp(a, b, key_size) == 0; }
};
