#pragma once

#include <cstdint>
#include <span>

#include "foundation/values/nearest_color.h"
#include "target_settings/color_tables/color_table.h"

// Looking up single colours in a table. Pixels have faster searches of their own.

inline constexpr int kNoColorIndex = -1;

int FindTransparentColorIndex(const ColorTable& table);         // the first entry with alpha 0, or kNoColorIndex
int FindColorIndex(const ColorTable& table, NativeQuad color);  // the same colour and alpha, or kNoColorIndex
inline bool ContainsColor(const ColorTable& table, NativeQuad color) {
  return FindColorIndex(table, color) != kNoColorIndex;
}

int FindNearestColorIndex(const ColorTable& table, NativeQuad color);
int FindNearestInColorList(std::span<const NativeQuad> colors, NativeQuad color);  // the same without alpha

struct HSB16 {  // each from 0 to 65535; hues begin with red, and greys have hue 0
  uint16_t hue = 0;
  uint16_t saturation = 0;
  uint16_t brightness = 0;

  friend bool operator==(const HSB16&, const HSB16&) = default;
};
HSB16 RGBToHSB16(uint16_t red, uint16_t green, uint16_t blue);

constexpr int kWebStep = 51;  // web colours are opaque, and their channels are multiples of it
constexpr bool IsWebSafeColor(NativeQuad color) {
  return color.alpha == 255 && color.red % kWebStep == 0 && color.green % kWebStep == 0 && color.blue % kWebStep == 0;
}
