#pragma once

#include <cstdint>

#include "foundation/values/native_quad.h"

class ValueDictionary;

// A colour with channels from 0 to 65535. An 8-bit channel v is v x 257 here, and goes back by its high byte.
struct RGBColor {
  uint16_t red = 0;
  uint16_t green = 0;
  uint16_t blue = 0;

  constexpr RGBColor() = default;
  constexpr RGBColor(uint16_t r, uint16_t g, uint16_t b) : red(r), green(g), blue(b) {}
  constexpr explicit RGBColor(NativeQuad pixel)
      : red(uint16_t(pixel.red * 257)), green(uint16_t(pixel.green * 257)), blue(uint16_t(pixel.blue * 257)) {}

  // 0xRRGGBB
  static constexpr RGBColor FromPacked(uint32_t packed) { return RGBColor(NativeQuad::FromNumber(packed)); }
  constexpr uint32_t ToPacked() const { return ToPixel().ToNumber() & 0xFFFFFF; }
  constexpr NativeQuad ToPixel() const {  // opaque
    return {uint8_t(blue >> 8), uint8_t(green >> 8), uint8_t(red >> 8), 255};
  }

  uint16_t GetLuminance() const { return uint16_t(0.3 * red + 0.59 * green + 0.11 * blue); }
  void ToGray() { red = green = blue = GetLuminance(); }
  bool IsNearGray(int tolerance) const;  // all differences between channels are below it
  static RGBColor Blend(RGBColor from, RGBColor to, double position);

  // The channels are "r", "g" and "b" from 0 to 255; a missing one reads as 0.
  ValueDictionary ToDictionary() const;
  static RGBColor FromDictionary(const ValueDictionary& dictionary);

  friend constexpr bool operator==(const RGBColor&, const RGBColor&) = default;
};
