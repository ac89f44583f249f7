// Blend modes that split a colour into luminance, saturation and hue and put parts of two colours together. Channels
// are wider than samples, since they leave the scale on the way.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <type_traits>

#include "imaging/suites/sample_depth.h"

namespace ColorFormula {

using Rgb = std::array<int32_t, 3>;

constexpr int32_t Lum(const Rgb& c) { return Luminance(c[0], c[1], c[2]); }
constexpr int32_t Min(const Rgb& c) { return std::min({c[0], c[1], c[2]}); }
constexpr int32_t Max(const Rgb& c) { return std::max({c[0], c[1], c[2]}); }

// Planes and 32-bit pixels have always rounded their quotients differently, and pictures depend on both.
enum class Rounding { kNearest, kTruncate };

// x * n / d
template <Rounding kRounding, class Sample>
constexpr int32_t Scale(int32_t x, int32_t n, int32_t d) {
  const auto product = std::conditional_t<sizeof(Sample) == 1, int32_t, int64_t>{x} * n;
  return static_cast<int32_t>((kRounding == Rounding::kNearest ? product + (d >> 1) : product) / d);
}

// Brings the channels back into the scale by moving them towards the luminance `l`, first those below, then those
// above.
template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb Clip(Rgb color, int32_t l) {
  constexpr int32_t kFull = SampleDepth<Sample>::kFull;
  if (const int32_t n = Min(color); n < 0) {
    for (int32_t& c : color) c = l + Scale<kRounding, Sample>(c - l, l, l - n);
  }
  if (const int32_t x = Max(color); x > kFull) {
    for (int32_t& c : color) c = l + Scale<kRounding, Sample>(c - l, kFull - l, x - l);
  }
  return color;
}

template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb WithLuminance(Rgb color, int32_t l) {
  const int32_t shift = l - Lum(color);
  for (int32_t& c : color) c += shift;
  return Clip<kRounding, Sample>(color, l);
}

// Stretches the channels to run from 0 to `saturation`; a grey has no hue to stretch and becomes black.
template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb WithSaturation(Rgb color, int32_t saturation) {
  const int32_t low = Min(color);
  const int32_t range = Max(color) - low;
  if (range == 0) return {};
  for (int32_t& c : color) c = Scale<kRounding, Sample>(c - low, saturation, range);
  return color;
}

constexpr int32_t SaturationOf(const Rgb& c) { return Max(c) - Min(c); }

// What the modes make of the destination d under the source s, at full weight.
template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb Hue(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding, Sample>(WithSaturation<kRounding, Sample>(s, SaturationOf(d)), Lum(d));
}
template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb Saturation(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding, Sample>(WithSaturation<kRounding, Sample>(d, SaturationOf(s)), Lum(d));
}
template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb Color(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding, Sample>(s, Lum(d));
}
template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb Luminosity(const Rgb& d, const Rgb& s) {
  return WithLuminance<kRounding, Sample>(d, Lum(s));
}

// Moves the channels halfway towards the brightest, keeping the luminance.
template <class Sample>
constexpr Rgb Desaturate(const Rgb& color, Sample weight) {
  const int32_t brightest = Max(color);
  Rgb step;
  for (int c = 0; c < 3; ++c)
    step[c] = SampleDepth<Sample>::Mul(static_cast<Sample>(brightest - color[c]), weight) >> 1;
  const int32_t lift = Lum(step);
  return {color[0] + step[0] - lift, color[1] + step[1] - lift, color[2] + step[2] - lift};
}

// Moves the channels away from the darkest, keeping the luminance.
template <Rounding kRounding = Rounding::kNearest, class Sample = uint8_t>
constexpr Rgb Saturate(const Rgb& color, Sample weight) {
  const int32_t darkest = Min(color);
  Rgb step;
  for (int c = 0; c < 3; ++c) step[c] = SampleDepth<Sample>::Mul(static_cast<Sample>(color[c] - darkest), weight);
  const int32_t lift = Lum(step);
  return Clip<kRounding, Sample>({color[0] + step[0] - lift, color[1] + step[1] - lift, color[2] + step[2] - lift},
                                 Lum(color));
}

}  // namespace ColorFormula
