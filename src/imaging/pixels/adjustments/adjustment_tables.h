// What adjustment layers hand to their colour space: settings, and the tables that the space builds of them once and
// then applies to tile after tile.
#pragma once

#include <array>
#include <cstdint>

#include "imaging/pixels/adjustments/tone_tables.h"
#include "imaging/pixels/colors/color_space.h"

namespace Tamarind {

// --- Gradient map

// A ramp for each channel of the space, from dark to light: 4097 entries in 256ths of a level. They aren't owned.
struct GradientMapRamps {
  std::array<const uint16_t*, 4> channels{};
};

// --- Selective colour

// Table 4 * range + channel is what that range alone makes of the channel. The ranges are reds, yellows, greens, cyans,
// blues, magentas, whites, neutrals and blacks.
struct SelectiveColorTables {
  std::array<ByteTable, 36> curves{};
};

// --- Colour balance

// From -100 to 100, for each of three channels.
struct ColorBalanceValues {
  using Channels = std::array<int16_t, 3>;
  std::array<Channels, 3> ranges{};  // shadows, midtones, highlights

  friend bool operator==(const ColorBalanceValues&, const ColorBalanceValues&) = default;
};

struct ColorBalanceTables {
  // One for each channel; in Lab, three for the a of shadows, midtones and highlights, and then three for b.
  std::array<ByteTable, 6> curves{IdentityTable, IdentityTable, IdentityTable,
                                  IdentityTable, IdentityTable, IdentityTable};
  std::array<ByteTable, 3> range_weights{};  // in Lab, how much each lightness belongs to the three ranges
};

// --- Hue and saturation

struct HueShift {
  int16_t hue = 0;         // in degrees
  int16_t saturation = 0;  // from -100 to 100
  int16_t lightness = 0;   // likewise

  friend bool operator==(const HueShift&, const HueShift&) = default;
};

// The shift fades in between the first two bounds and out between the last two; they are degrees, and go round.
struct HueRange {
  std::array<int16_t, 4> bounds{};
  HueShift shift;

  friend bool operator==(const HueRange&, const HueRange&) = default;
};

// The first three are read at a pixel's hue; `ConversionSuite::HueSaturation` has their units.
struct HueSaturationTables {
  static constexpr size_t kSize = 1531;
  std::array<uint16_t, kSize> hues{};
  std::array<int16_t, kSize> saturations{};
  std::array<int16_t, kSize> lightnesses{};
  ByteTable curve = IdentityTable;  // the master's lightness
};

// How a colour space counts hues and lightness.
struct HueCircle {
  int32_t steps;
  int16_t full_lightness;
  int32_t (*scale_lightness)(int32_t percent);
};
HueSaturationTables BuildHueTables(const HueCircle& circle, const HueShift& master, const HueRanges& ranges);

struct ColorizeTables {
  std::array<ByteTable, 4> by_lightness{};  // for each channel; in Lab only for L
  uint8_t a = 128;                          // in Lab, of all pixels
  uint8_t b = 128;
};

// --- Channel mixer

// A row for each channel of the result; 1024 is 100 percent.
struct MixerWeights {
  std::array<MixerRow, 4> rows{};
};

MixerRow PercentagesToWeights(const MixerRow& percentages);  // from -200 to 200

}  // namespace Tamarind
