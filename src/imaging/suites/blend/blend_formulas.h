// One sample under one blend mode: `Blend(d, s, k)` answers what becomes of the destination d when the source s is
// blended into it with the weight k. A weight of 0 always leaves d. Several modes fade the source, not the result, by
// the weight, so they can't be split into a full blend and a mix.
#pragma once

#include <algorithm>
#include <cstdint>

#include "imaging/suites/sample_math.h"
#include "imaging/suites/shared_tables.h"

namespace BlendFormula {

inline constexpr int kNone = -1;

// What all formulas have unless they say otherwise.
struct Formula {
  static constexpr int kNeutral = kNone;      // a constant source of this value changes nothing
  static constexpr bool kReadsSource = true;  // else the weight alone decides
};

struct Normal : Formula {
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return Lerp8(d, s, k); }
};

struct Darken : Formula {
  static constexpr int kNeutral = 255;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return Lerp8(d, std::min(d, s), k); }
};

struct Lighten : Formula {
  static constexpr int kNeutral = 0;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return Lerp8(d, std::max(d, s), k); }
};

struct Multiply : Formula {
  static constexpr int kNeutral = 255;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return d - Mul8(Mul8(255 - s, d), k); }
};

struct Screen : Formula {
  static constexpr int kNeutral = 0;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return d + Mul8(Mul8(255 - d, s), k); }
};

// Multiplies dark destinations and screens bright ones.
struct Overlay : Formula {
  static constexpr int kNeutral = 128;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    const bool dark = d < 128;
    const uint8_t doubled = 2 * (dark ? d : 255 - d);
    const uint8_t product = Mul8(doubled, dark ? s : 255 - s);
    return Lerp8(d, dark ? product : 255 - product, k);
  }
};

// The same by the source. A white source counts as 254: white over black isn't quite white.
struct HardLight : Formula {
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    return s >= 128 ? d + Mul8(Mul8(2 * s - 256, 255 - d), k) : d - Mul8(Mul8(255 - 2 * s, d), k);
  }
};

struct SoftLight : Formula {
  static constexpr int kNeutral = 128;
  static uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    return s >= 128 ? d + Mul8(Mul8(kSoftLightLift[d], 2 * s - 256), k) : d - Mul8(Mul8(255 - 2 * s, kParabola[d]), k);
  }
};

struct Difference : Formula {
  static constexpr int kNeutral = 0;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    const uint8_t faded = Mul8(s, k);
    return faded > d ? faded - d : d - faded;
  }
};

struct Exclusion : Formula {
  static constexpr int kNeutral = 0;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return Lerp8(d, d + s - 2 * Mul8(d, s), k); }
};

struct ColorDodge : Formula {
  static constexpr int kNeutral = 0;
  static uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return Quotient8(d, 255 - Mul8(s, k)); }
};

struct ColorBurn : Formula {
  static constexpr int kNeutral = 255;
  static uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return 255 - Quotient8(255 - d, 255 - Mul8(255 - s, k)); }
};

struct LinearDodge : Formula {
  static constexpr int kNeutral = 0;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return d + std::min<uint8_t>(Mul8(s, k), 255 - d); }
};

struct LinearBurn : Formula {
  static constexpr int kNeutral = 255;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return d - std::min(Mul8(255 - s, k), d); }
};

// Takes one level away at every weight, so that the neutral 128 stays neutral at full weight.
struct LinearLight : Formula {
  static constexpr int kNeutral = 128;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    return Clamp8(d + MulSigned8(2 * s - 255, k) - (k != 0));
  }
};

// Adds the source as a signed value around 128, as the a and b planes of Lab need it.
struct AddCentred : Formula {
  static constexpr int kNeutral = 128;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return Clamp8(d + MulSigned8(s - 128, k)); }
};

// Moves by the sum of both, less the full scale.
struct LinearBurnOffset : Formula {
  static constexpr int kNeutral = 255;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return Clamp8(d + MulSigned8(d + s - 255, k)); }
};

// The two halves of a source, each stretched to the full scale: 0 to 127, and 129 to 255.
constexpr uint8_t StretchDark(uint8_t s) { return static_cast<uint8_t>((s * 255 + 64) >> 7); }
constexpr uint8_t StretchBright(uint8_t s) { return static_cast<uint8_t>(2 * (s - 128) + ((s - 128) >> 6)); }

// Burns with dark sources and dodges with bright ones.
struct VividLight : Formula {
  static constexpr int kNeutral = 128;
  static uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    if (s == 128) return d;
    if (k == 255 && s == 0) return 0;
    if (k == 255 && s == 255) return 255;
    return s < 128 ? ColorBurn::Blend(d, StretchDark(s), k) : ColorDodge::Blend(d, StretchBright(s), k);
  }
};

// Darkens with dark sources and lightens with bright ones.
struct PinLight : Formula {
  static constexpr int kNeutral = 128;
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    if (s == 128) return d;
    return s < 128 ? Darken::Blend(d, StretchDark(s), k) : Lighten::Blend(d, StretchBright(s), k);
  }
};

// Nearly a threshold of the sum at full weight; the ramp flattens as the weight falls.
struct HardMix : Formula {
  static uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) {
    const uint8_t slope = Mul8(k, 254);
    const uint8_t start = Mul8(255 - s, slope);
    return d > start ? Quotient8(d - start, 255 - slope) : 0;
  }
};

struct Dissolve : Formula {
  static constexpr uint8_t Blend(uint8_t d, uint8_t s, uint8_t k) { return k >= 128 ? s : d; }
};

struct WithoutSource : Formula {
  static constexpr bool kReadsSource = false;
};

struct DodgeHighlights : WithoutSource {
  static uint8_t Blend(uint8_t d, uint8_t, uint8_t k) {
    return static_cast<uint8_t>(std::min((uint32_t{d} * kHalfDodge[k]) >> 15, 255u));
  }
};

struct DodgeMidtones : WithoutSource {
  static uint8_t Blend(uint8_t d, uint8_t, uint8_t k) { return d + Mul8(kSoftLightLift[d], k); }
};

struct DodgeShadows : WithoutSource {
  static constexpr uint8_t Blend(uint8_t d, uint8_t, uint8_t k) { return Screen::Blend(d, 128, k); }
};

struct BurnHighlights : WithoutSource {
  static constexpr uint8_t Blend(uint8_t d, uint8_t, uint8_t k) { return Multiply::Blend(d, 127, k); }
};

struct BurnMidtones : WithoutSource {
  static uint8_t Blend(uint8_t d, uint8_t, uint8_t k) { return d - Mul8(kParabola[d], k); }
};

struct BurnShadows : WithoutSource {
  static uint8_t Blend(uint8_t d, uint8_t, uint8_t k) { return 255 - DodgeHighlights::Blend(255 - d, 0, k); }
};

// Halfway to mid-grey at full weight.
struct Desaturate : WithoutSource {
  static constexpr uint8_t Blend(uint8_t d, uint8_t, uint8_t k) {
    return d < 128 ? d + Mul8((128 - d) >> 1, k) : d - Mul8((d - 128) >> 1, k);
  }
};

// Hard light of the destination with itself pushes each value away from mid-grey.
struct Saturate : WithoutSource {
  static constexpr uint8_t Blend(uint8_t d, uint8_t, uint8_t k) { return HardLight::Blend(d, d, k); }
};

}  // namespace BlendFormula
