/*
 * Holds a pixel as four bytes and converts it to and from one number by shifts, so the number
 * doesn't depend on the byte order of the machine.
 */
#pragma once

#include <compare>
#include <cstdint>

// A 32-bit pixel as it lies in memory.
struct NativeQuad {
  uint8_t blue = 0;
  uint8_t green = 0;
  uint8_t red = 0;
  uint8_t alpha = 0;

  // 0xAARRGGBB
  static constexpr NativeQuad FromNumber(uint32_t number) {
    return {uint8_t(number), uint8_t(number >> 8), uint8_t(number >> 16), uint8_t(number >> 24)};
  }
  constexpr uint32_t ToNumber() const {
    return uint32_t(alpha) << 24 | uint32_t(red) << 16 | uint32_t(green) << 8 | blue;
  }

  friend constexpr bool operator==(const NativeQuad&, const NativeQuad&) = default;
  friend constexpr auto operator<=>(const NativeQuad& a, const NativeQuad& b) {  // alpha first, then red, green, blue
    return a.ToNumber() <=> b.ToNumber();
  }
};
// NativeQuadBuffer steps through raw bytes by this size, so padding would break it.
static_assert(sizeof(NativeQuad) == 4);

inline constexpr NativeQuad kBlackQuad{0, 0, 0, 255}, kWhiteQuad{255, 255, 255, 255};
