// The modes of `blend_formulas.h` for 16-bit samples. The weight k is a byte or has 16 bits like its mask, and its type
// decides how products are rounded.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "imaging/suites/sample_depth.h"

namespace BlendSuite {

// How much soft light lifts a level at most.
inline uint16_t SoftLightLift16(uint16_t level) {
  const double y = std::min<int>(level, kFull16) / double{kFull16};
  const double lifted = y <= 0.25 ? ((16 * y - 12) * y + 4) * y : std::sqrt(y);
  return static_cast<uint16_t>((lifted - y) * kFull16 + 0.5);
}

}  // namespace BlendSuite

namespace BlendFormula16 {

inline constexpr uint16_t kFull = SampleDepth<uint16_t>::kFull;
inline constexpr uint16_t kHalf = SampleDepth<uint16_t>::kHalf;

constexpr uint16_t Fade(uint16_t x, uint8_t k) { return static_cast<uint16_t>(Div255R(uint32_t{x} * k)); }
constexpr uint16_t Fade(uint16_t x, uint16_t k) { return Mul15(x, k); }

// Moves d towards t.
constexpr uint16_t Move(uint16_t d, uint16_t t, uint8_t k) { return t > d ? d + Fade(t - d, k) : d - Fade(d - t, k); }
constexpr uint16_t Move(uint16_t d, uint16_t t, uint16_t k) { return Mix15(d, t, k); }

// Reads a table with one entry for each 8-bit level; it is straight in between.
constexpr uint16_t ReadByteCurve(const uint16_t curve[256], uint16_t x) {
  if (x >= kFull) return curve[255];
  const uint32_t position = x * 255u;
  return Mix15(curve[position >> 15], curve[(position >> 15) + 1], position & 0x7FFF);
}

template <class K>
struct Modes {
  static uint16_t Normal(uint16_t d, uint16_t s, K k) { return Move(d, s, k); }
  static uint16_t Darken(uint16_t d, uint16_t s, K k) { return Move(d, std::min(d, s), k); }
  static uint16_t Lighten(uint16_t d, uint16_t s, K k) { return Move(d, std::max(d, s), k); }
  static uint16_t Difference(uint16_t d, uint16_t s, K k) { return Move(d, s > d ? s - d : d - s, k); }
  static uint16_t Multiply(uint16_t d, uint16_t s, K k) { return Move(d, Mul15(s, d), k); }
  static uint16_t Screen(uint16_t d, uint16_t s, K k) { return Move(d, s + d - Mul15(s, d), k); }
  static uint16_t ThresholdCopy(uint16_t d, uint16_t s, K k) { return k >= SampleDepth<K>::kHalf ? s : d; }

  static uint16_t Overlay(uint16_t d, uint16_t s, K k) {
    return Move(d, d < kHalf ? Mul15(2 * d, s) : kFull - Mul15(2 * (kFull - d), kFull - s), k);
  }

  static uint16_t LinearDodge(uint16_t d, uint16_t s, K k) { return std::min<int>(d + Fade(s, k), kFull); }
  static uint16_t LinearBurn(uint16_t d, uint16_t s, K k) { return d - std::min(d, Fade(kFull - s, k)); }
  static uint16_t ColorDodge(uint16_t d, uint16_t s, K k) { return Divide16(d, kFull - Fade(s, k)); }
  static uint16_t ColorBurn(uint16_t d, uint16_t s, K k) { return kFull - ColorDodge(kFull - d, kFull - s, k); }

  static uint16_t AddCentred(uint16_t d, uint16_t s, K k) {
    return s > kHalf ? LinearDodge(d, s - kHalf, k) : LinearBurn(d, s + kHalf, k);
  }

  // The lights: each half of the source is stretched to the whole scale and has a mode of its own.
  template <auto kDark, auto kBright>
  static uint16_t Light(uint16_t d, uint16_t s, K k) {
    return s > kHalf ? kBright(d, 2 * s - kFull, k) : kDark(d, 2 * s, k);
  }
  static uint16_t HardLight(uint16_t d, uint16_t s, K k) { return Light<Multiply, Screen>(d, s, k); }
  static uint16_t LinearLight(uint16_t d, uint16_t s, K k) { return Light<LinearBurn, LinearDodge>(d, s, k); }
  static uint16_t PinLight(uint16_t d, uint16_t s, K k) { return Light<Darken, Lighten>(d, s, k); }

  static uint16_t VividLight(uint16_t d, uint16_t s, K k) {
    if (k == SampleDepth<K>::kFull && (s == 0 || s == kFull)) return s;
    return Light<ColorBurn, ColorDodge>(d, s, k);
  }

  static uint16_t SoftLight(uint16_t d, uint16_t s, K k) {
    return s > kHalf ? d + Fade(Mul15(2 * s - kFull, BlendSuite::SoftLightLift16(d)), k)
                     : d - Fade(Mul15(kFull - 2 * s, Mul15(kFull - d, d)), k);
  }

  // Under a byte the step is truncated.
  static uint16_t Exclusion(uint16_t d, uint16_t s, K k) {
    const int32_t step = s - 2 * Mul15(d, s);
    return d + (sizeof(K) == 1 ? step * k / 255 : MulSigned<uint16_t>(step, k));
  }

  static uint16_t HardMix(uint16_t d, uint16_t s, K k) {
    using Weight = SampleDepth<K>;
    const K slope = Weight::Mul(k, Weight::From8(254));
    const uint16_t start = Fade(kFull - s, slope);
    return d > start ? Divide16(d - start, Fade(kFull, static_cast<K>(Weight::kFull - slope))) : 0;
  }
};

// Modes without a source; they exist under 16-bit masks only.

inline uint16_t DodgeHighlights(uint16_t d, uint16_t, uint16_t k) {
  return std::min<uint32_t>(uint32_t{ReadByteCurve(kHalfDodge.data(), k)} * d >> 15, kFull);
}
inline uint16_t BurnShadows(uint16_t d, uint16_t, uint16_t k) { return kFull - DodgeHighlights(kFull - d, 0, k); }
inline uint16_t DodgeMidtones(uint16_t d, uint16_t, uint16_t k) { return d + Mul15(BlendSuite::SoftLightLift16(d), k); }
inline uint16_t BurnMidtones(uint16_t d, uint16_t, uint16_t k) { return d - Mul15(Mul15(kFull - d, d), k); }
inline uint16_t Saturate(uint16_t d, uint16_t, uint16_t k) { return Modes<uint16_t>::HardLight(d, d, k); }
inline uint16_t Desaturate(uint16_t d, uint16_t, uint16_t k) { return d + MulSigned((kHalf - d) / 2, k); }

}  // namespace BlendFormula16
