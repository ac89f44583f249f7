/*
 * Loops that unite, erase, mix, scale and divide planes of alpha or other samples. Each formula
 * handles one pixel in units where kFull is 1; a wrapper such as ChangeBoth or Intersect hands it
 * to ForSamples together with the planes and their row bytes. The references at the end give the
 * instantiations their public names, and the type of the reference settles the sample type.
 * Several formulas also write to their input planes, leaving there the share that a later colour
 * mix needs, so callers must not expect those planes unchanged.
 */
#include <algorithm>

#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/matte_formulas.h"
#include "imaging/suites/blend/plane_forms.h"

namespace BlendSuite {
namespace {

template <class Sample>
struct Alphas {
  using Depth = SampleDepth<Sample>;

  static Sample Union(Sample a, Sample b) { return a + b - Depth::Mul(a, b); }

  // The source lies above: d becomes the united alpha and s the source's share of it. Two halves
  // give d = 3/4 and s = 2/3. The division needs the new d, so the order matters.
  static void UniteAbove(Sample& s, Sample& d) {
    d = Union(s, d);
    s = Depth::Divide(s, d);
  }

  // Here the source lies below and counts only where d lets it through: two halves give a share of
  // (3/4 - 1/2) / (3/4) = 1/3.
  static void UniteUnder(Sample& s, Sample& d) {
    const Sample both = Union(s, d);
    s = Depth::Divide(both - d, both);
    d = both;
  }

  static void Erase(Sample& amount, Sample& d) {
    // Worked out first, since amount is then turned into a flag of kFull or 0. With a small d the
    // product can round to 0 although amount is below kFull.
    const Sample left = Depth::Mul(Depth::kFull - amount, d);
    // What was transparent before counts as erased only when all is.
    amount = amount == Depth::kFull || (amount != 0 && d != 0 && left == 0) ? Depth::kFull : 0;
    d = left;
  }
};

template <auto kChange, class Sample>
void ChangeBoth(Sample* source_alpha, Sample* destination_alpha, int32_t rows, int32_t columns,
                ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  ForSamples(
      rows, columns, [](Sample& s, Sample& d) { kChange(s, d); }, PlaneRows{source_alpha, source_row_bytes},
      PlaneRows{destination_alpha, destination_row_bytes});
}

template <class Sample>
void MixWithShare(const Sample* source, Sample* destination, Sample* mask, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  using Depth = SampleDepth<Sample>;
  const auto mix = [](Sample s, Sample& d, Sample& m) {
    // At both ends the mask already equals the share and stays. Leaving early at kFull also avoids
    // dividing 0 by 0 where s is 0.
    if (m == 0) return;
    if (m == Depth::kFull) {
      d = s;
      return;
    }
    const Sample part = Depth::Mul(m, s);
    d = part + Depth::Mul(Depth::kFull - m, d);
    // The mask came in as the weight and goes out as the source's share of the result: m = 1/2, s
    // = 1 and d = 1/2 give d = 3/4 and m = 2/3.
    m = Depth::Divide(part, d);
  };
  ForSamples(rows, columns, mix, PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes},
             PlaneRows{mask, mask_row_bytes});
}

template <class Sample>
void MaxMergeRatios(Sample* x, const Sample* y, Sample* x_ratio, Sample* y_ratio, int32_t rows, int32_t columns,
                    ptrdiff_t x_row_bytes, ptrdiff_t y_row_bytes, ptrdiff_t ratio_row_bytes, bool& x_needs_scaling,
                    bool& y_needs_scaling) {
  using Depth = SampleDepth<Sample>;
  // The flags are only ever raised, so the caller clears them beforehand; one still false means
  // that its ratios are all kFull. Ratios come before x is replaced by the maximum: x = 1/4 and y
  // = 1/2 give x_ratio = 1/2 and y_ratio = kFull. The divisor is the larger value, so it is never
  // 0.
  const auto merge = [&](Sample& x, Sample y, Sample& x_ratio, Sample& y_ratio) {
    x_needs_scaling |= y > x;
    y_needs_scaling |= y < x;
    x_ratio = y > x ? Depth::Divide(x, y) : Depth::kFull;
    y_ratio = y < x ? Depth::Divide(y, x) : Depth::kFull;
    x = std::max(x, y);
  };
  ForSamples(rows, columns, merge, PlaneRows{x, x_row_bytes}, PlaneRows{y, y_row_bytes},
             PlaneRows{x_ratio, ratio_row_bytes}, PlaneRows{y_ratio, ratio_row_bytes});
}

// output = kCombine(a, b, extra...)
template <auto kCombine, class Sample, class... Extra>
void Intersect(const Sample* a, const Sample* b, Sample* output, int32_t rows, int32_t columns, ptrdiff_t a_row_bytes,
               ptrdiff_t b_row_bytes, ptrdiff_t output_row_bytes, Extra... extra) {
  ForSamples(
      rows, columns, [=](Sample x, Sample y, Sample& result) { result = kCombine(x, y, extra...); },
      PlaneRows{a, a_row_bytes}, PlaneRows{b, b_row_bytes}, PlaneRows{output, output_row_bytes});
}

template <auto kCombine, class Sample>
void ByAlpha(const Sample* source, Sample* destination, const Sample* alpha, int32_t rows, int32_t columns,
             ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes) {
  // The alpha is the formula's second operand, though the loop's callers pass it after the
  // destination.
  Intersect<kCombine>(source, alpha, destination, rows, columns, source_row_bytes, alpha_row_bytes,
                      destination_row_bytes);
}

// With all three inversions this is the union: two halves give 1 - 1/2 * 1/2 = 3/4.
template <class Sample>
Sample InvertedProduct(Sample a, Sample b, bool invert_a, bool invert_b, bool invert_product) {
  const auto inverted = [](Sample x, bool invert) -> Sample { return invert ? SampleDepth<Sample>::kFull - x : x; };
  return inverted(SampleDepth<Sample>::Mul(inverted(a, invert_a), inverted(b, invert_b)), invert_product);
}

// Equal values give their minimum, and the further apart they are, the more the result moves
// toward their product: 1/4 and 3/4 give 1/4 - (1/4 - 3/16) * 1/2 = 7/32.
template <class Sample>
Sample SoftMinimum(Sample a, Sample b) {
  using Depth = SampleDepth<Sample>;
  const Sample low = std::min(a, b);
  return low - Depth::Mul(low - Depth::Mul(a, b), std::max(a, b) - low);
}

using Matte8 = MatteFormula<uint8_t>;
using Matte16 = MatteFormula<uint16_t>;

}  // namespace

AlphaLoop<uint8_t>& AlphaUnion8 = ChangeBoth<Alphas<uint8_t>::UniteAbove>;
AlphaLoop<uint8_t>& AlphaUnionUnder8 = ChangeBoth<Alphas<uint8_t>::UniteUnder>;
AlphaLoop<uint8_t>& AlphaErase8 = ChangeBoth<Alphas<uint8_t>::Erase>;
ShareLoop<uint8_t>& MixWithShare8 = MixWithShare;
MaxMergeLoop<uint8_t>& MaxMergeRatios8 = MaxMergeRatios;
MaskedLoop<uint8_t>& ScaleTowardZero8 = ByAlpha<Matte8::OverBlack>;
MaskedLoop<uint8_t>& ScaleTowardFull8 = ByAlpha<Matte8::OverWhite>;
MaskedLoop<uint8_t>& ScaleTowardCentre8 = ByAlpha<Matte8::OverGray>;
IntersectLoop<uint8_t, bool, bool, bool>& MultiplyInverted8 = Intersect<InvertedProduct<uint8_t>>;
IntersectLoop<uint8_t>& SoftIntersect8 = Intersect<SoftMinimum<uint8_t>>;

AlphaLoop<uint16_t>& AlphaUnion16 = ChangeBoth<Alphas<uint16_t>::UniteAbove>;
AlphaLoop<uint16_t>& AlphaUnionUnder16 = ChangeBoth<Alphas<uint16_t>::UniteUnder>;
AlphaLoop<uint16_t>& AlphaErase16 = ChangeBoth<Alphas<uint16_t>::Erase>;
ShareLoop<uint16_t>& MixWithShare16 = MixWithShare;
MaxMergeLoop<uint16_t>& MaxMergeRatios16 = MaxMergeRatios;
MaskedLoop<uint16_t>& ScaleTowardZero16 = ByAlpha<Matte16::OverBlack>;
MaskedLoop<uint16_t>& ScaleTowardFull16 = ByAlpha<Matte16::OverWhite>;
MaskedLoop<uint16_t>& ScaleTowardCentre16 = ByAlpha<Matte16::OverGray>;
IntersectLoop<uint16_t, bool, bool, bool>& MultiplyInverted16 = Intersect<InvertedProduct<uint16_t>>;
IntersectLoop<uint16_t>& SoftIntersect16 = Intersect<SoftMinimum<uint16_t>>;

MaskedLoop<float>& MultiplyPlanesF = ByAlpha<MatteFormula<float>::OverBlack>;
IntersectLoop<float, bool, bool, bool>& MultiplyInvertedF = Intersect<InvertedProduct<float>>;

MaskedLoop<uint8_t>& DividePlanes8 = ByAlpha<Matte8::FromBlack>;
MaskedLoop<uint8_t>& DivideComplement8 = ByAlpha<Matte8::FromWhite>;
MaskedLoop<uint8_t>& DivideSigned8 = ByAlpha<Matte8::FromGray>;
// The 8-bit loops of the same form are DividePlanes8, DivideComplement8 and DivideSigned8;
// DivideAlpha8, DivideInverted8 and DivideCentred8 have another signature.
MaskedLoop<uint16_t>& DivideAlpha16 = ByAlpha<Matte16::FromBlack>;
MaskedLoop<uint16_t>& DivideInverted16 = ByAlpha<Matte16::FromWhite>;
MaskedLoop<uint16_t>& DivideCentred16 = ByAlpha<Matte16::FromGray>;
JoinLoop<uint8_t>& DivideInPlace8 = Join<Matte8::FromBlack>;
SteppedDivideLoop& DivideAlpha8 = JoinStepped<Matte8::FromBlack>;
SteppedDivideLoop& DivideInverted8 = JoinStepped<Matte8::FromWhite>;
SteppedDivideLoop& DivideCentred8 = JoinStepped<Matte8::FromGray>;

}  // namespace BlendSuite
