/*
 * Compares and mixes colours at 16 bits a channel, but stores them in dictionaries at 8 bits, so
 * the low bytes are lost on the way.
 */
#include "foundation/values/rgb_color.h"

#include <cstdlib>

#include "foundation/values/value.h"

bool RGBColor::IsNearGray(int tolerance) const {
  return std::abs(red - green) < tolerance && std::abs(green - blue) < tolerance && std::abs(red - blue) < tolerance;
}

RGBColor RGBColor::Blend(RGBColor from, RGBColor to, double position) {
  // The change is cut towards zero: from 10 to 5 at 0.5 it is -2, which gives 8.
  auto blend = [position](int a, int b) { return uint16_t(a + int((b - a) * position)); };
  return {blend(from.red, to.red), blend(from.green, to.green), blend(from.blue, to.blue)};
}

ValueDictionary RGBColor::ToDictionary() const { return {{"r", red >> 8}, {"g", green >> 8}, {"b", blue >> 8}}; }

RGBColor RGBColor::FromDictionary(const ValueDictionary& dictionary) {
  auto channel = [&](Atom key) {
    const Value& value = dictionary.Get(key);
    // Only the low 8 bits are kept, so 256 reads as 0.
    return uint8_t(value.IsVoid() ? 0 : value.GetLong());
  };
  return RGBColor(NativeQuad{.blue = channel("b"), .green = channel("g"), .red = channel("r"), .alpha = 255});
}
