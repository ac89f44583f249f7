#include <algorithm>

#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/color_formulas.h"
#include "imaging/suites/sample_math.h"

namespace BlendSuite {
namespace {

using ColorFormula::Rgb;

constexpr Rgb PixelAt(const std::array<const uint8_t*, 3>& planes, ptrdiff_t at) {
  return {planes[0][at], planes[1][at], planes[2][at]};
}

// `blend` answers the new colour from the source's and the destination's, at full weight.
template <class Blend>
void BlendRows(const ColorBlendParams& p, const Blend& blend) {
  const Rgb constant{p.constant[0], p.constant[1], p.constant[2]};
  for (ptrdiff_t row = 0; row < p.rows; ++row) {
    const uint8_t* mask = p.mask != nullptr ? p.mask + row * p.mask_row_bytes : nullptr;
    for (ptrdiff_t i = 0; i < p.columns; ++i) {
      const uint8_t weight = mask != nullptr ? mask[i] : 255;
      if (weight == 0) continue;
      const ptrdiff_t at = row * p.destination_row_bytes + i;
      const Rgb d{p.destination[0][at], p.destination[1][at], p.destination[2][at]};
      const Rgb s = p.source[0] != nullptr ? PixelAt(p.source, row * p.source_row_bytes + i) : constant;
      const Rgb result = blend(d, s, weight);
      for (int c = 0; c < 3; ++c) p.destination[c][at] = static_cast<uint8_t>(result[c]);
    }
  }
}

// Mixes what a mode makes of the colours into the destination.
template <Rgb (*kMode)(const Rgb& d, const Rgb& s)>
Rgb Mixed(const Rgb& d, const Rgb& s, uint8_t weight) {
  Rgb mixed = kMode(d, s);
  for (int c = 0; c < 3; ++c) {
    mixed[c] = Lerp8(static_cast<uint8_t>(d[c]), static_cast<uint8_t>(mixed[c]), weight);
  }
  return mixed;
}

}  // namespace

void BlendColors(BlendMode mode, const ColorBlendParams& params) {
  switch (mode) {
    case BlendMode::kHue:
      return BlendRows(params, Mixed<ColorFormula::Hue<>>);
    case BlendMode::kSaturation:
      return BlendRows(params, Mixed<ColorFormula::Saturation<>>);
    case BlendMode::kColor:
      return BlendRows(params, Mixed<ColorFormula::Color<>>);
    case BlendMode::kLuminosity:
      return BlendRows(params, Mixed<ColorFormula::Luminosity<>>);
    case BlendMode::kDesaturate:
      return BlendRows(params, [](const Rgb& d, const Rgb&, uint8_t w) { return ColorFormula::Desaturate(d, w); });
    case BlendMode::kSaturate:
      return BlendRows(params, [](const Rgb& d, const Rgb&, uint8_t w) { return ColorFormula::Saturate(d, w); });
    default:
      return;
  }
}

}  // namespace BlendSuite
