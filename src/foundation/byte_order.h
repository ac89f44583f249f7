#pragma once

#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>

constexpr uint16_t SwapBytes16(uint16_t value) { return __builtin_bswap16(value); }
constexpr uint32_t SwapBytes32(uint32_t value) { return __builtin_bswap32(value); }
constexpr uint64_t SwapBytes64(uint64_t value) { return __builtin_bswap64(value); }

// Whole numbers in memory with the byte order named, at any address: LoadBig<uint32_t>(bytes).
template <std::integral Whole>
constexpr Whole LoadBig(const uint8_t* bytes) {
  uint64_t value = 0;
  for (size_t i = 0; i < sizeof(Whole); ++i) value = value << 8 | bytes[i];
  return Whole(value);
}

template <std::integral Whole>
constexpr Whole LoadLittle(const uint8_t* bytes) {
  uint64_t value = 0;
  for (size_t i = sizeof(Whole); i-- > 0;) value = value << 8 | bytes[i];
  return Whole(value);
}

template <std::integral Whole>
constexpr void StoreBig(uint8_t* bytes, Whole value) {
  for (size_t i = 0; i < sizeof(Whole); ++i) bytes[i] = uint8_t(uint64_t(value) >> 8 * (sizeof(Whole) - 1 - i));
}

template <std::integral Whole>
constexpr void StoreLittle(uint8_t* bytes, Whole value) {
  for (size_t i = 0; i < sizeof(Whole); ++i) bytes[i] = uint8_t(uint64_t(value) >> 8 * i);
}
