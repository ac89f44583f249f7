// How the RGB space turns the settings of adjustments into tables.
#include <algorithm>
#include <cmath>

#include "imaging/pixels/adjustments/adjustment_tables.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/suites/conversion/conversion_suite.h"

namespace Tamarind {
namespace {

constexpr HueCircle kHexagon{1530, 8192, [](int32_t percent) { return (percent * 8192 + 50) / 100; }};

using Channels = ColorBalanceValues::Channels;

Channels Limited(Channels values) {
  for (int16_t& value : values) value = std::clamp<int16_t>(value, -100, 100);
  return values;
}

// 100 steps of `lift` double the gamma.
ByteTable BuildBalanceCurve(int32_t black, int32_t white, int32_t lift) {
  ByteTable curve{};
  // Entries below `black` keep the 0 of the empty table. Without a level between the two points,
  // or with the points crossed, no ramp is drawn and the fill leaves a hard step at `white`.
  if (white > black + 1) LevelsRamp(curve, black, white, 0, 255, std::exp2(lift / 100.0));
  FillByteRange(curve, white, 255, 255);
  return curve;
}

}  // namespace

// To preserve luminosity, only the differences between the channels count.
ColorBalanceTables RGBColorSpace::BuildColorBalanceTables(bool preserve_luminosity,
                                                          const ColorBalanceValues& values) const {
  const Channels shadows = Limited(values.ranges[0]), midtones = Limited(values.ranges[1]),
                 highlights = Limited(values.ranges[2]);
  // Midtones count from the middle of their extremes: 30, 0 and -10 have the middle 10 and lift
  // the channels by 20, -10 and -20.
  const int32_t middle = (std::ranges::max(midtones) + std::ranges::min(midtones)) / 2;
  ColorBalanceTables tables;
  for (size_t i = 0; i < shadows.size(); ++i) {
    const int32_t s = shadows[i], m = midtones[i], h = highlights[i];
    // With luminosity kept, shadows of 10, 0 and -20 put the black points at 0, 10 and 30, so
    // equal settings cancel out. Otherwise shadows of -20 move black to 20, while positive ones
    // change only the gamma.
    tables.curves[i] =
        preserve_luminosity
            ? BuildBalanceCurve(std::ranges::max(shadows) - s, 255 + std::ranges::min(highlights) - h, m - middle)
            : BuildBalanceCurve(std::max(0, -s), std::min(255, 255 - h), m + (s + h) / 2);
  }
  return tables;
}

ColorizeTables RGBColorSpace::BuildColorizeTables(const HueShift& tint) const {
  // A hue of -90 becomes 270 and then 192. A full turn gives 256, which the cast wraps to 0.
  const auto hue = uint8_t((tint.hue % 360 + 360) * 256 / 360);
  const auto saturation = uint8_t(std::clamp<int32_t>(tint.saturation, 0, 100) * 255 / 100);
  const ByteTable lightness = BuildLightnessTable(tint.lightness);
  ColorizeTables tables;
  // Hue and saturation are the same for all pixels, so lightness alone picks the colour, and 256
  // conversions here replace one for each pixel later.
  for (size_t level = 0; level < lightness.size(); ++level) {
    uint8_t pixel[4] = {0, hue, saturation, lightness[level]};
    ConversionSuite::HSLToRGBTable(pixel, 1);
    for (size_t i = 0; i < 3; ++i) tables.by_lightness[i][level] = pixel[i + 1];
  }
  return tables;
}

HueSaturationTables RGBColorSpace::BuildHueSaturationTables(const HueShift& master, const HueRanges& ranges) const {
  return BuildHueTables(kHexagon, master, ranges);
}

MixerWeights RGBColorSpace::BuildMonochromeMixer(const MixerRow& percentages) const {
  MixerWeights weights;
  weights.rows.fill(PercentagesToWeights(percentages));
  return weights;
}

}  // namespace Tamarind
