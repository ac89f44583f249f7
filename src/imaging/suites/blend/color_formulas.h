// Blend modes that split a colour into luminance, saturation and hue and put parts of two colours together. Channels
// are wider than bytes, since they leave 0 to 255 on the way.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "imaging/suites/sample_math.h"

namespace ColorFormula {

using Rgb = std::array<int32_t, 3>;

constexpr int32_t Lum(const Rgb& c) { return Luminance(c[0], c[1], c[2]); }
constexpr int32_t Min(const Rgb& c) { return std::min({c[0], c[1], c[2]}); }
constexpr int32_t Max(const Rgb& c) { return std::max({c[0], c[1], c[2]}); }

// Planes and 32-bit pixels have always rounded their quotients differently, and pictures depend on both.
enum class Rounding { kNearest, kTruncate };

template <Rounding kRounding>
constexpr int32_t Divide(int32_t n, int32_t d) {
  return (kRounding == Rounding::kNearest ? n + (d >> 1) : n) / d;
}

// Brings the channels back into 0 to 255 by moving them towards the luminance `l`, first those below, then those above.
template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb Clip(Rgb color, int32_t l) {
  if (const int32_t n = Min(color); n < 0) {
    for (int32_t& c : color) c = l + Divide<kRounding>((c - l) * l, l - n);
  }
  if (const int32_t x = Max(color); x > kFull8) {
    for (int32_t& c : color) c = l + Divide<kRounding>((c - l) * (kFull8 - l), x - l);
  }
  return color;
}

template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb WithLuminance(Rgb color, int32_t l) {
  const int32_t shift = l - Lum(color);
  for (int32_t& c : color) c += shift;
  return Clip<kRounding>(color, l);
}

// Stretches the channels to run from 0 to `saturation`; a grey has no hue to stretch and becomes black.
template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb WithSaturation(Rgb color, int32_t saturation) {
  const int32_t low = Min(color);
  const int32_t range = Max(color) - low;
  if (range == 0) return {};
  for (int32_t& c : color) c = Divide<kRounding>(saturation * (c - low), range);
  return color;
}

constexpr int32_t SaturationOf(const Rgb& c) { return Max(c) - Min(c); }

// What the modes make of the destination d under the source s, at full weight.
template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb Hue(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding>(WithSaturation<kRounding>(s, SaturationOf(d)), Lum(d));
}
template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb Saturation(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding>(WithSaturation<kRounding>(d, SaturationOf(s)), Lum(d));
}
template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb Color(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding>(s, Lum(d));
}
template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb Luminosity(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding>(d, Lum(s));
}

// Moves the channels halfway towards the brightest, keeping the luminance.
constexpr Rgb Desaturate(const Rgb& color, uint8_t weight) {
  const int32_t brightest = Max(color);
  Rgb step;
  for (int c = 0; c < 3; ++c) step[c] = Mul8(static_cast<uint8_t>(brightest - color[c]), weight) >> 1;
  const int32_t lift = Lum(step);
  return {color[0] + step[0] - lift, color[1] + step[1] - lift, color[2] + step[2] - lift};
}

// Moves the channels away from the darkest, keeping the luminance.
template <Rounding kRounding = Rounding::kNearest>
constexpr Rgb Saturate(const Rgb& color, uint8_t weight) {
  const int32_t darkest = Min(color);
  Rgb step;
  for (int c = 0; c < 3; ++c) step[c] = Mul8(static_cast<uint8_t>(color[c] - darkest), weight);
  const int32_t lift = Lum(step);
  return Clip<kRounding>({color[0] + step[0] - lift, color[1] + step[1] - lift, color[2] + step[2] - lift}, Lum(color));
}

}  // namespace ColorFormula
