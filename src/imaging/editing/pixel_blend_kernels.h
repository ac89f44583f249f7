// One pixel with alpha under one blend mode: `Blend(d, s)` answers what becomes of the destination d under the source
// s. Colours aren't premultiplied. The modes themselves are the formulas that planes are blended with, too; what comes
// on top here is the alpha of both pixels.
#pragma once

#include <cstdint>

#include "foundation/values/native_quad.h"
#include "imaging/suites/blend/blend_formulas.h"
#include "imaging/suites/blend/color_formulas.h"
#include "imaging/suites/sample_math.h"
#include "imaging/suites/shared_tables.h"

namespace PixelBlend {

template <class Change>
constexpr NativeQuad ChangeColors(NativeQuad d, const Change& change) {
  d.red = change(d.red);
  d.green = change(d.green);
  d.blue = change(d.blue);
  return d;
}

template <class Join>
constexpr NativeQuad JoinColors(NativeQuad d, NativeQuad s, const Join& join) {
  d.red = join(d.red, s.red);
  d.green = join(d.green, s.green);
  d.blue = join(d.blue, s.blue);
  return d;
}

constexpr NativeQuad MixColors(NativeQuad d, NativeQuad s, uint8_t weight) {
  return JoinColors(d, s, [weight](uint8_t from, uint8_t to) { return Lerp8(from, to, weight); });
}

constexpr uint8_t UniteAlpha(uint8_t a, uint8_t b) { return a + b - Mul8(a, b); }

// Where the destination is transparent, the source shows as it is, not blended.
inline NativeQuad AddUncoveredSource(NativeQuad d, NativeQuad s) {
  if (d.alpha == 255) return d;
  const uint8_t alpha = UniteAlpha(s.alpha, d.alpha);
  d = MixColors(d, s, Quotient8(alpha - d.alpha, alpha));
  d.alpha = alpha;
  return d;
}

struct Normal {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    if (s.alpha == 0) return d;
    if (d.alpha == 0) return s;
    const uint8_t alpha = UniteAlpha(s.alpha, d.alpha);
    d = MixColors(d, s, Quotient8(s.alpha, alpha));
    d.alpha = alpha;
    return d;
  }
};

// The modes that treat each channel alone.
template <class Formula>
struct Separable {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    if (s.alpha == 0) return d;
    if (d.alpha == 0) return s;
    const auto blend = [&](uint8_t dc, uint8_t sc) { return Formula::Blend(dc, sc, s.alpha); };
    return AddUncoveredSource(JoinColors(d, s, blend), s);
  }
};

// The same with a grey instead of the source's colour.
template <class Formula, uint8_t kGray>
struct WithGray {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    return Separable<Formula>::Blend(d, {kGray, kGray, kGray, s.alpha});
  }
};

constexpr ColorFormula::Rgb ToRgb(NativeQuad pixel) { return {pixel.red, pixel.green, pixel.blue}; }

constexpr NativeQuad FromRgb(const ColorFormula::Rgb& color, uint8_t alpha) {
  return {static_cast<uint8_t>(color[2]), static_cast<uint8_t>(color[1]), static_cast<uint8_t>(color[0]), alpha};
}

// The modes that need the whole colour.
template <ColorFormula::Rgb (*kMode)(const ColorFormula::Rgb& d, const ColorFormula::Rgb& s)>
struct WholeColor {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    if (s.alpha == 0) return d;
    if (d.alpha == 0) return s;
    const NativeQuad blended = FromRgb(kMode(ToRgb(d), ToRgb(s)), d.alpha);
    return AddUncoveredSource(MixColors(d, blended, s.alpha), s);
  }
};

// The modes for which the source's alpha is all that counts. They work on colours premultiplied towards white, and make
// the pixel as opaque as the source would.
template <ColorFormula::Rgb (*kMode)(const ColorFormula::Rgb& color, uint8_t weight)>
struct Adjustment {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    if (s.alpha == 0) return d;
    const uint8_t before = d.alpha == 0 ? 255 : d.alpha;
    const uint8_t after = UniteAlpha(s.alpha, d.alpha);
    d = ChangeColors(d, [before](uint8_t c) { return 255 - Mul8(255 - c, before); });
    d = FromRgb(kMode(ToRgb(d), s.alpha), after);
    return ChangeColors(d, [after](uint8_t c) { return 255 - Quotient8(255 - c, after); });
  }
};

template <class Formula>
ColorFormula::Rgb AdjustChannels(const ColorFormula::Rgb& color, uint8_t weight) {
  ColorFormula::Rgb adjusted;
  for (int c = 0; c < 3; ++c) adjusted[c] = Formula::Blend(static_cast<uint8_t>(color[c]), 0, weight);
  return adjusted;
}

template <class Formula>
using Burn = Adjustment<AdjustChannels<Formula>>;

// Brightening works on colours premultiplied towards black, and a transparent pixel takes the source's colour.
template <class Formula>
struct Dodge {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    if (s.alpha == 0) return d;
    if (d.alpha == 0) return s;
    const uint8_t after = UniteAlpha(s.alpha, d.alpha);
    d = ChangeColors(d, [&](uint8_t c) { return Quotient8(Formula::Blend(Mul8(c, d.alpha), 0, s.alpha), after); });
    d.alpha = after;
    return d;
  }
};

// Shows only where the destination isn't opaque.
struct Behind {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    if (d.alpha == 0) return s;
    return AddUncoveredSource(d, s);
  }
};

// Takes the destination away. What is gone keeps the source's colour.
struct Clear {
  static NativeQuad Blend(NativeQuad d, NativeQuad s) {
    if (s.alpha == 255) return {s.blue, s.green, s.red, 0};
    d.alpha = Mul8(d.alpha, 255 - s.alpha);
    return d;
  }
};

}  // namespace PixelBlend
