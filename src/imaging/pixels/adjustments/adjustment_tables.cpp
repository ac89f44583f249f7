/*
 * Builds lookup tables and weights from the settings of adjustments. BuildHueTables fills its
 * tables with the master's shift, lets each range add its own share on top, and finally turns the
 * hue offsets into positions on the circle.
 */
#include "imaging/pixels/adjustments/adjustment_tables.h"

#include <algorithm>
#include <span>

#include "foundation/modulo.h"

namespace Tamarind {
namespace {

constexpr int32_t kUnchangedSaturation = 256;

int32_t LimitPercent(int32_t percent) { return std::clamp(percent, -100, 100); }
int32_t LimitTurn(int32_t degrees) { return std::clamp(degrees, -180, 180); }

// Lowering is linear; raising divides, so that 100 percent saturates every colour.
int32_t SaturationFactor(int32_t setting) {
  const int32_t percent = LimitPercent(setting);
  // 256 stands for no change, so -50 gives 128 and -100 gives 0.
  if (percent <= 0) return kUnchangedSaturation + percent * kUnchangedSaturation / 100;
  // A setting of 50 gives 65280 / 128 = 510, about double. At 100 the divisor is 1, and the result
  // is cut to fit the int16_t tables.
  return std::min<int32_t>(255 * kUnchangedSaturation / (255 - percent * 254 / 100), INT16_MAX);
}

}  // namespace

HueSaturationTables BuildHueTables(const HueCircle& circle, const HueShift& master, const HueRanges& ranges) {
  const int32_t steps = circle.steps, master_factor = SaturationFactor(master.saturation);
  HueSaturationTables tables;
  tables.curve = BuildLightnessTable(master.lightness);
  tables.saturations.fill(int16_t(master_factor));
  std::array<int16_t, HueSaturationTables::kSize> turns;
  turns.fill(int16_t(LinearMap(LimitTurn(master.hue), -180, 180, -steps / 2, steps / 2)));

  for (const HueRange& range : ranges) {
    std::array<int32_t, 4> points;
    std::ranges::transform(range.bounds, points.begin(), [=](int32_t degrees) { return HueToIndex(degrees, steps); });
    const auto add = [&](std::span<int16_t> table, int32_t amount, int16_t lower, int16_t upper) {
      AddHueRange(table.first(size_t(steps)), amount, points, lower, upper);
    };
    // Both factors count 256 as one, so the product is shifted back by 8 bits, with 128 added to
    // round it.
    const int32_t factor = (SaturationFactor(range.shift.saturation) * master_factor + 128) >> 8;
    add(turns, LinearMap(LimitTurn(range.shift.hue), -60, 60, -255, 255), INT16_MIN, INT16_MAX);
    // The table already holds the master's factor, so only the difference is added.
    add(tables.saturations, factor - master_factor, 0, INT16_MAX);
    add(tables.lightnesses, circle.scale_lightness(LimitPercent(range.shift.lightness)),
        int16_t(-circle.full_lightness), circle.full_lightness);
  }
  for (size_t hue = 0; hue < turns.size(); ++hue) {
    // Turns may be negative or pass the end; with 1530 steps, hue 10 turned by -20 becomes 1520.
    tables.hues[hue] = uint16_t(Modulo(int32_t(hue) + turns[hue], steps));
  }
  return tables;
}

// 50 percent becomes 512 and -200 becomes -2048; fractions are cut off, so 33 gives 337.
MixerRow PercentagesToWeights(const MixerRow& percentages) {
  MixerRow weights;
  std::ranges::transform(percentages, weights.begin(),
                         [](int32_t percent) { return int16_t(std::clamp(percent, -200, 200) * 1024 / 100); });
  return weights;
}

}  // namespace Tamarind
