#include "foundation/values/rgb_color.h"

#include <cstdlib>

bool RGBColor::IsNearGray(int tolerance) const {
  return std::abs(red - green) < tolerance && std::abs(green - blue) < tolerance && std::abs(red - blue) < tolerance;
}

RGBColor RGBColor::Blend(RGBColor from, RGBColor to, double position) {
  auto blend = [position](int a, int b) { return uint16_t(a + int((b - a) * position)); };
  return {blend(from.red, to.red), blend(from.green, to.green), blend(from.blue, to.blue)};
}
