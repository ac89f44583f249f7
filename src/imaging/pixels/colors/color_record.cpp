/*
 * Converts colour records between models by way of RGB. When the models differ, ToRGB picks the
 * decoder for the source, and the result is kept, packed as CMYK or reduced to a grey, which also
 * serves as the lightness of a neutral Lab. Lab sources take the longest path: a table gives X, Y
 * and Z, a matrix gives linear RGB, FitIntoGamut brings that into range and a second table applies
 * the gamma. Both tables are built at the first Lab conversion and only read after that.
 */
#include "imaging/pixels/colors/color_record.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "imaging/suites/sample_math.h"

namespace Tamarind {
namespace {

constexpr uint16_t kLight = 65535;
constexpr uint16_t kNeutral = 32768;

using Components = std::array<uint16_t, 4>;

// Entry i is the luminance Y, 32768 standing for 1, of the lightness 100 * i / 4096. It reaches beyond white, since the
// X and Z of saturated colours do.
std::vector<uint16_t> MakeLightnessToLuminance() {
  // Entry 4096 is lightness 100. Entry 5331, the last, is about 130.15, where the luminance just
  // passes 2, so the cap below keeps it within 16 bits.
  std::vector<uint16_t> table(5332);
  for (size_t i = 0; i < table.size(); ++i) {
    const double lightness = double(i) * 100 / 4096;
    const double luminance = lightness > 8 ? std::pow((lightness + 16) / 116, 3) : lightness * 0.0011081814598775;
    table[i] = uint16_t(std::min(luminance * 32768 + 0.5, 65535.0));
  }
  return table;
}

// Entry i encodes the linear light i / 4096 with gamma 2.2. Below 500 a cubic takes the place of the power function,
// whose slope has no end towards black.
std::vector<uint16_t> MakeLinearToGamma() {
  constexpr int kJoin = 500;
  const double joined = 32768 * std::pow(kJoin / 4096.0, 1 / 2.2);
  const double start_slope = std::pow(2, 2.2) * kJoin;
  std::vector<uint16_t> table(4097);
  for (int i = 0; i <= 4096; ++i) {
    const double s = double(i) / kJoin, u = 1 - s;
    // A Hermite cubic: 0 at s = 0, and at s = 1 the value and slope of the power function, so the
    // curve has no kink at entry 500. Entry 250 comes out near 5870.
    const double cubic = s * u * u * start_slope + s * s * ((1 + 2 * u) * joined - u * joined / 2.2);
    table[size_t(i)] = uint16_t((i < kJoin ? cubic : 32768 * std::pow(i / 4096.0, 1 / 2.2)) + 0.5);
  }
  return table;
}

// Looks up a value of which the table holds every eighth.
int32_t Interpolate(const std::vector<uint16_t>& table, int32_t value) {
  if (value <= 0) return 0;
  const size_t index = size_t(value) >> 3;
  // Stops at the last entry, since the line below also reads the one after `index`. For example,
  // 20 gives index 2 and remainder 4, halfway between entries 2 and 3.
  if (index >= table.size() - 1) return table.back();
  return table[index] + (((table[index + 1] - table[index]) * (value & 7) + 4) >> 3);
}

// Moves a colour that the screen can't show towards its own grey until it can; 32768 is full light.
void FitIntoGamut(std::array<int32_t, 3>& rgb) {
  constexpr int64_t kFull = 32768;
  const auto [least, greatest] = std::minmax_element(rgb.begin(), rgb.end());
  // Copied before the loop, because the iterators point into the array that it overwrites.
  const int64_t low = *least, high = *greatest;
  if (low >= 0 && high <= kFull) return;
  for (int32_t& channel : rgb) {
    if (high <= 0) {
      channel = 0;
    } else if (low >= kFull) {
      channel = int32_t(kFull);
    } else if (low >= 0) {
      // The lowest channel stays and the highest lands on full light: 0, 16384, 65536 becomes 0,
      // 8192, 32768. The earlier cases leave high above low here, so the divisor isn't 0.
      channel = int32_t(low + (channel - low) * (kFull - low) / (high - low));
    } else if (high <= kFull) {
      channel = int32_t(high + (channel - high) * high / (high - low));
    } else {
      channel = int32_t((channel - low) * kFull / (high - low));
    }
  }
}

// All values run from 0 to 32768; a and b are neutral at 16384.
std::array<int32_t, 3> LabToRGB15(int32_t lightness, int32_t a, int32_t b) {
  static const std::vector<uint16_t> to_luminance = MakeLightnessToLuminance();
  static const std::vector<uint16_t> to_gamma = MakeLinearToGamma();

  // X differs from Y by a / 500 on the cube root scale. With 128 steps to a unit of a and 327.68
  // to one of lightness, that is 116 / 500 * 327.68 / 128 = 1856 / 3125. For b, 116 / 200 gives
  // 1856 / 1250.
  int64_t x = Interpolate(to_luminance, lightness + (a - 16384) * 1856 / 3125);
  int64_t y = Interpolate(to_luminance, lightness);
  int64_t z = Interpolate(to_luminance, lightness - (b - 16384) * 1856 / 1250);
  // Scaling the three together keeps their proportions. Y needs no test, as a lightness of at most
  // 32768 gives at most 32768.
  if (const int64_t largest = std::max(x, z); largest > 32768) {
    x = x * 32768 / largest;
    y = y * 32768 / largest;
    z = z * 32768 / largest;
  }
  // Factors in units of 1/4096. Each row adds up to 4096, so equal X, Y and Z give equal channels
  // and greys stay grey.
  std::array<int32_t, 3> rgb{int32_t((7750 * x - 2501 * y - 1153 * z + 2048) >> 12),
                             int32_t((-3865 * x + 7848 * y + 113 * z + 2048) >> 12),
                             int32_t((113 * x - 576 * y + 4559 * z + 2048) >> 12)};
  FitIntoGamut(rgb);
  for (int32_t& channel : rgb) channel = Interpolate(to_gamma, channel);
  return rgb;
}

Components LabToRGB(const Components& lab) {
  // Neutral 32768 becomes exactly 16384 and 65535 becomes 32768, so neutral colours get no cast
  // from rounding.
  const auto to_15_bits = [](uint32_t value) { return int32_t((value * 32768 + 32767) / 65535); };
  const auto rgb = LabToRGB15(to_15_bits(lab[0]), to_15_bits(lab[1]), to_15_bits(lab[2]));
  const auto to_16_bits = [](int32_t value) { return uint16_t((uint32_t(value) * 65535 + 16384) >> 15); };
  return {to_16_bits(rgb[0]), to_16_bits(rgb[1]), to_16_bits(rgb[2]), 0};
}

Components HSBToRGB(const Components& hsb) {
  const uint16_t v = hsb[2];
  if (hsb[1] == 0) return {v, v, v, 0};
  // Dividing by 65536 keeps the hue below 6, so the sector is at most 5 and stays inside the
  // table. Hue 32768 gives sector 3, fraction 0: cyan.
  const double hue = hsb[0] / 65536.0 * 6, saturation = hsb[1] / 65536.0, brightness = v / 65536.0;
  const int sector = int(hue);
  const double fraction = hue - sector;
  const auto component = [](double value) { return uint16_t(float(value) * 65536); };
  const uint16_t p = component(brightness * (1 - saturation));
  const uint16_t q = component(brightness * (1 - saturation * fraction));
  const uint16_t t = component(brightness * (1 - saturation * (1 - fraction)));
  const Components sectors[6] = {{v, t, p, 0}, {q, v, p, 0}, {p, v, t, 0}, {p, q, v, 0}, {t, p, v, 0}, {v, p, q, 0}};
  return sectors[sector];
}

Components CMYKToRGB(const Components& cmyk) {
  // The largest product, 65535 * 65535, still fits in 32 unsigned bits.
  const auto component = [&](uint32_t light) { return uint16_t(light * cmyk[3] / kLight); };
  return {component(cmyk[0]), component(cmyk[1]), component(cmyk[2]), 0};
}

// Takes as much black as the brightest component allows. Rounding up makes the way back exact.
Components RGBToCMYK(const Components& rgb) {
  const uint32_t black = std::max({rgb[0], rgb[1], rgb[2]});
  // Without light there is nothing to divide by: black ink alone makes the colour.
  if (black == 0) return {kLight, kLight, kLight, 0};
  // With a component of 10000 and black 40000 this gives 16384, which CMYKToRGB turns back into
  // 10000; rounding down to 16383 would give 9999.
  const auto light = [&](uint32_t component) { return uint16_t((component * kLight + black - 1) / black); };
  return {light(rgb[0]), light(rgb[1]), light(rgb[2]), uint16_t(black)};
}

Components ToRGB(const ColorRecord& source) {
  switch (source.code) {
    case ColorCode::kRGB:
      return source.components;
    case ColorCode::kHSB:
      return HSBToRGB(source.components);
    case ColorCode::kCMYK:
      return CMYKToRGB(source.components);
    case ColorCode::kLab:
      return LabToRGB(source.components);
    case ColorCode::kGray: {
      const uint16_t gray = source.components[0];
      return {gray, gray, gray, 0};
    }
    // A single ink ends here and counts as black.
    default:
      return {};
  }
}

uint16_t ToGray(const ColorRecord& source) {
  const Components rgb = ToRGB(source);
  return uint16_t(Luminance(rgb[0], rgb[1], rgb[2]));
}

}  // namespace

ColorRecord ConvertColorRecord(const ColorRecord& source, ColorCode target) {
  if (source.code == target) return source;
  switch (target) {
    case ColorCode::kRGB:
      return {target, ToRGB(source)};
    case ColorCode::kCMYK:
      return {target, RGBToCMYK(ToRGB(source))};
    case ColorCode::kLab:
      // Lightness takes the grey value unchanged; hue and saturation are lost on this way.
      return {target, {ToGray(source), kNeutral, kNeutral, 0}};
    case ColorCode::kGray:
      return {target, {ToGray(source), 0, 0, 0}};
    // HSB and single inks are no targets; CanConvertColor refuses them too, unless the source has
    // the same model.
    default:
      return {target, {}};
  }
}

bool CanConvertColor(ColorCode from, ColorCode to) {
  if (from == to) return true;
  // RGB is left out on purpose of this set: it is accepted for CMYK alone. A refusal here doesn't
  // stop ConvertColorRecord, which still turns RGB into grey or Lab.
  const bool has_color = from == ColorCode::kHSB || from == ColorCode::kCMYK || from == ColorCode::kLab;
  switch (to) {
    case ColorCode::kRGB:
      return has_color || from == ColorCode::kGray;
    case ColorCode::kGray:
      return has_color;
    case ColorCode::kCMYK:
      return has_color || from == ColorCode::kRGB || from == ColorCode::kGray;
    case ColorCode::kLab:
      return from == ColorCode::kGray;
    default:
      return false;
  }
}

}  // namespace Tamarind
