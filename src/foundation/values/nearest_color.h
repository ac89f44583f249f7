#pragma once

#include <algorithm>
#include <span>

#include "foundation/values/native_quad.h"

constexpr int SquaredDistance(NativeQuad a, NativeQuad b) {  // of red, green and blue
  int red = a.red - b.red, green = a.green - b.green, blue = a.blue - b.blue;
  return red * red + green * green + blue * blue;
}

// The entry that looks most like the colour, the first of several; 0 when there is none. A difference in alpha weighs
// four times as much as one in red, green or blue.
inline int FindNearestColorIndex(std::span<const NativeQuad> colors, NativeQuad color) {
  const auto distance = [color](NativeQuad entry) {
    const int alpha = 4 * (entry.alpha - color.alpha);
    return alpha * alpha + SquaredDistance(entry, color);
  };
  return int(std::ranges::min_element(colors, {}, distance) - colors.begin());
}
