#include "optimise/palette/color_samples.h"

#include <algorithm>
#include <bit>

std::vector<ColorCount> MakeColorSamples(const CHistogram& histogram) {
  std::vector<ColorCount> samples = histogram.GetColors();
  // The highest bits take the place of the lowest, so that black and white stay what they are.
  const int missing_bits = std::countr_zero(unsigned(histogram.GetPrecision()));
  const auto fill = [&](uint8_t channel) { return uint8_t(channel | channel >> (8 - missing_bits)); };
  for (auto& [color, count] : samples) {
    color = {fill(color.blue), fill(color.green), fill(color.red), fill(color.alpha)};
  }
  return samples;
}

ColorCount MakeTransparentEntry(const CHistogram& histogram) {
  const MatteSpec& matte = histogram.GetMatteSpec();
  NativeQuad color = matte.has_matte ? matte.matte_color : NativeQuad{};
  color.alpha = 0;
  return {color, std::max<uint64_t>(1, histogram.GetTransparentCount())};
}
