/*
 * Blends colours whose channels depend on each other, in three planes or in the two chroma planes
 * of Lab. The forms in Loops only fill a record for its Blend, which gathers one pixel's channels,
 * calls the formula and stores the result. Modes picks the formulas for one sample depth: some are
 * wrapped in Mixed, which applies the weight afterwards, others take the weight themselves. The
 * references further down name these instances, and BlendColors chooses among the 8-bit ones by
 * mode.
 */
#include "imaging/suites/blend/color_loops.h"

#include <algorithm>
#include <cstdlib>

#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/color_formulas.h"
#include "imaging/suites/blend/lab_gamut.h"
#include "imaging/suites/row_loops.h"

namespace BlendSuite {
namespace {

// `kBlend` answers the new colour from the destination's, the source's and the weight.
template <auto kBlend, class Sample, size_t kPlanes>
struct Loops {
  using Source = typename ColorLoops<Sample, kPlanes>::Source;
  using Destination = typename ColorLoops<Sample, kPlanes>::Destination;

  static void Blend(const BasicColorBlendParams<Sample, kPlanes>& p) {
    constexpr Sample kFull = SampleDepth<Sample>::kFull;  // the formulas divide by 0 beyond it
    for (ptrdiff_t row = 0; row < p.rows; ++row) {
      for (ptrdiff_t i = 0; i < p.columns; ++i) {
        const auto at = [=](auto* plane, ptrdiff_t row_bytes) { return PlaneRows{plane, row_bytes}.Row(row) + i; };
        const Sample weight = p.mask != nullptr ? *at(p.mask, p.mask_row_bytes) : kFull;
        // Skipping leaves the pixel untouched, even a channel above kFull that would be cut below.
        if (weight == 0) continue;
        std::array<int32_t, kPlanes> d, s;
        for (size_t c = 0; c < kPlanes; ++c) {
          d[c] = std::min(kFull, *at(p.destination[c], p.destination_row_bytes));
          // source[0] speaks for all planes: if it is set, the others must be too.
          s[c] = std::min(kFull, p.source[0] != nullptr ? *at(p.source[c], p.source_row_bytes) : p.constant[c]);
        }
        // All channels are read before any is written, since a new one may depend on all the old
        // ones, also when source and destination are the same planes.
        d = kBlend(d, s, weight);
        for (size_t c = 0; c < kPlanes; ++c) *at(p.destination[c], p.destination_row_bytes) = static_cast<Sample>(d[c]);
      }
    }
  }

  static void Plain(Source source, Destination destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                    ptrdiff_t destination_row_bytes) {
    // Without a mask each weight is full, and the mask's row distance of 0 has no effect.
    Masked(source, destination, nullptr, rows, columns, source_row_bytes, destination_row_bytes, 0);
  }

  static void Masked(Source source, Destination destination, const Sample* mask, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
    // The values follow the order of the record's fields; the empty braces are the constant,
    // unused when there is a source.
    Blend({rows, columns, source, source_row_bytes, {}, destination, destination_row_bytes, mask, mask_row_bytes});
  }

  static void ConstMasked(const std::array<Sample, kPlanes>& constant, Destination destination, const Sample* mask,
                          int32_t rows, int32_t columns, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
    // The empty source array has a null source[0], which makes Blend take the constant.
    Blend({rows, columns, {}, 0, constant, destination, destination_row_bytes, mask, mask_row_bytes});
  }

  static void InPlace(Destination destination, const Sample* mask, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                      ptrdiff_t mask_row_bytes) {
    // The black constant is only a filler: the modes used in place ignore their source.
    ConstMasked({}, destination, mask, rows, columns, row_bytes, mask_row_bytes);
  }
};

template <class Sample>
struct Modes {
  using Depth = SampleDepth<Sample>;
  using Rgb = ColorFormula::Rgb;
  using Ab = std::array<int32_t, 2>;
  static constexpr auto kRounding = ColorFormula::Rounding::kNearest;

  // Mixes what a mode makes of the colours into the destination.
  template <auto kMode, class Color>
  static Color Mixed(const Color& d, const Color& s, Sample weight) {
    // The mode answers at full weight; the loop then goes from d towards it by the weight. Its
    // channels must lie within the scale, or the cast to Sample would wrap them; Clip and Clamp
    // see to that.
    Color mixed = kMode(d, s);
    for (size_t c = 0; c < mixed.size(); ++c) {
      mixed[c] = Depth::Mix(static_cast<Sample>(d[c]), static_cast<Sample>(mixed[c]), weight);
    }
    return mixed;
  }

  // These two apply the weight inside the formula, so they go into Loops without Mixed, which
  // would apply it a second time.
  static Rgb LessSaturated(const Rgb& d, const Rgb&, Sample weight) { return ColorFormula::Desaturate(d, weight); }
  static Rgb MoreSaturated(const Rgb& d, const Rgb&, Sample weight) { return ColorFormula::Saturate(d, weight); }

  // The larger distance counts, not the Euclidean one: 20 and -30 from kHalf give 30.
  static int32_t ChromaOf(const Ab& color) {
    return std::max(std::abs(color[0] - Depth::kHalf), std::abs(color[1] - Depth::kHalf));
  }

  // A neutral colour has no hue to keep, and stays neutral.
  template <ColorFormula::Rounding kChromaRounding>
  static Ab WithChroma(Ab color, int32_t chroma) {
    // At least 1, since it is the divisor below.
    const int32_t before = std::max(ChromaOf(color), 1);
    for (int32_t& c : color) {
      // Both channels are scaled by one ratio, which keeps the hue: distances of 20 and -30
      // brought to a chroma of 60 become 40 and -60 when truncated. Clamp catches a chroma taken
      // from one side of kHalf for which the other has no room.
      c = Depth::Clamp(Depth::kHalf + ColorFormula::Scale<kChromaRounding, Sample>(c - Depth::kHalf, chroma, before));
    }
    return color;
  }

  // The source's direction with the destination's chroma. The rounding shows: a distance of 20
  // scaled by 40 / 30 gives 26 here, but 27 to nearest.
  static Ab HueOfLab(const Ab& d, const Ab& s) { return WithChroma<ColorFormula::Rounding::kTruncate>(s, ChromaOf(d)); }
  static Ab SaturationOfLab(const Ab& d, const Ab& s) { return WithChroma<kRounding>(d, ChromaOf(s)); }

  // Doubles the distance from neutral at full weight.
  static Ab MoreChroma(Ab d, const Ab&, Sample weight) {
    // A distance of 30 becomes 60 at full weight and may leave the scale, so ClipLabGamut has to
    // see both channels before Blend casts them to Sample.
    for (int32_t& c : d) c += MulSigned(c - Depth::kHalf, weight);
    ClipLabGamut<Sample>(d[0], d[1]);
    return d;
  }

  using Hue = Loops<Mixed<ColorFormula::Hue<kRounding, Sample>, Rgb>, Sample, 3>;
  using Saturation = Loops<Mixed<ColorFormula::Saturation<kRounding, Sample>, Rgb>, Sample, 3>;
  using Color = Loops<Mixed<ColorFormula::Color<kRounding, Sample>, Rgb>, Sample, 3>;
  using Luminosity = Loops<Mixed<ColorFormula::Luminosity<kRounding, Sample>, Rgb>, Sample, 3>;
  using Desaturate = Loops<LessSaturated, Sample, 3>;
  using Saturate = Loops<MoreSaturated, Sample, 3>;
  using LabHue = Loops<Mixed<HueOfLab, Ab>, Sample, 2>;
  using LabSaturation = Loops<Mixed<SaturationOfLab, Ab>, Sample, 2>;
  using LabSaturate = Loops<MoreChroma, Sample, 2>;
};

using Modes8 = Modes<uint8_t>;
using Modes16 = Modes<uint16_t>;

}  // namespace

// A reference needs the matching function type, so a changed signature in Loops calls for the same
// change in ColorLoops.
ColorLoops<uint8_t, 3>::Plain& Hue8 = Modes8::Hue::Plain;
ColorLoops<uint8_t, 3>::Masked& HueMasked8 = Modes8::Hue::Masked;
ColorLoops<uint8_t, 3>::ConstMasked& HueConstMasked8 = Modes8::Hue::ConstMasked;
ColorLoops<uint8_t, 3>::Masked& SaturationMasked8 = Modes8::Saturation::Masked;
ColorLoops<uint8_t, 3>::ConstMasked& SaturationConstMasked8 = Modes8::Saturation::ConstMasked;
ColorLoops<uint8_t, 3>::Plain& Color8 = Modes8::Color::Plain;
ColorLoops<uint8_t, 3>::Masked& ColorMasked8 = Modes8::Color::Masked;
ColorLoops<uint8_t, 3>::ConstMasked& ColorConstMasked8 = Modes8::Color::ConstMasked;
ColorLoops<uint8_t, 3>::Plain& Luminosity8 = Modes8::Luminosity::Plain;
ColorLoops<uint8_t, 3>::Masked& LuminosityMasked8 = Modes8::Luminosity::Masked;
ColorLoops<uint8_t, 3>::ConstMasked& LuminosityConstMasked8 = Modes8::Luminosity::ConstMasked;
ColorLoops<uint8_t, 2>::Plain& LabHue8 = Modes8::LabHue::Plain;
ColorLoops<uint8_t, 2>::Masked& LabHueMasked8 = Modes8::LabHue::Masked;
ColorLoops<uint8_t, 2>::ConstMasked& LabHueConstMasked8 = Modes8::LabHue::ConstMasked;
ColorLoops<uint8_t, 2>::Masked& LabSaturationMasked8 = Modes8::LabSaturation::Masked;
ColorLoops<uint8_t, 2>::ConstMasked& LabSaturationConstMasked8 = Modes8::LabSaturation::ConstMasked;
ColorLoops<uint8_t, 3>::InPlace& SaturateMasked8 = Modes8::Saturate::InPlace;
ColorLoops<uint8_t, 3>::InPlace& DesaturateMasked8 = Modes8::Desaturate::InPlace;
ColorLoops<uint8_t, 2>::InPlace& SaturateLabPlanes8 = Modes8::LabSaturate::InPlace;

// The same set at 16 bits, mask included; here Scale multiplies in 64 bits.
ColorLoops<uint16_t, 3>::Plain& Hue16 = Modes16::Hue::Plain;
ColorLoops<uint16_t, 3>::Masked& HueMasked16 = Modes16::Hue::Masked;
ColorLoops<uint16_t, 3>::ConstMasked& HueConstMasked16 = Modes16::Hue::ConstMasked;
ColorLoops<uint16_t, 3>::Masked& SaturationMasked16 = Modes16::Saturation::Masked;
ColorLoops<uint16_t, 3>::ConstMasked& SaturationConstMasked16 = Modes16::Saturation::ConstMasked;
ColorLoops<uint16_t, 3>::Plain& Color16 = Modes16::Color::Plain;
ColorLoops<uint16_t, 3>::Masked& ColorMasked16 = Modes16::Color::Masked;
ColorLoops<uint16_t, 3>::ConstMasked& ColorConstMasked16 = Modes16::Color::ConstMasked;
ColorLoops<uint16_t, 3>::Plain& Luminosity16 = Modes16::Luminosity::Plain;
ColorLoops<uint16_t, 3>::Masked& LuminosityMasked16 = Modes16::Luminosity::Masked;
ColorLoops<uint16_t, 3>::ConstMasked& LuminosityConstMasked16 = Modes16::Luminosity::ConstMasked;
ColorLoops<uint16_t, 2>::Plain& LabHue16 = Modes16::LabHue::Plain;
ColorLoops<uint16_t, 2>::Masked& LabHueMasked16 = Modes16::LabHue::Masked;
ColorLoops<uint16_t, 2>::ConstMasked& LabHueConstMasked16 = Modes16::LabHue::ConstMasked;
ColorLoops<uint16_t, 2>::Masked& LabSaturationMasked16 = Modes16::LabSaturation::Masked;
ColorLoops<uint16_t, 2>::ConstMasked& LabSaturationConstMasked16 = Modes16::LabSaturation::ConstMasked;
ColorLoops<uint16_t, 3>::InPlace& SaturateMasked16 = Modes16::Saturate::InPlace;
ColorLoops<uint16_t, 3>::InPlace& DesaturateMasked16 = Modes16::Desaturate::InPlace;
ColorLoops<uint16_t, 2>::InPlace& SaturateLabPlanes16 = Modes16::LabSaturate::InPlace;

// Works on three planes of 8 bits. The record goes to Blend as it is, and without a mask the mode
// works at full weight.
void BlendColors(BlendMode mode, const ColorBlendParams& params) {
  switch (mode) {
    case BlendMode::kHue:
      return Modes8::Hue::Blend(params);
    case BlendMode::kSaturation:
      return Modes8::Saturation::Blend(params);
    case BlendMode::kColor:
      return Modes8::Color::Blend(params);
    case BlendMode::kLuminosity:
      return Modes8::Luminosity::Blend(params);
    // The formula ignores the source, yet Blend reads it: a set source[0] still needs valid planes
    // behind it, here and for kSaturate.
    case BlendMode::kDesaturate:
      return Modes8::Desaturate::Blend(params);
    case BlendMode::kSaturate:
      return Modes8::Saturate::Blend(params);
    default:
      return;
  }
}

}  // namespace BlendSuite
