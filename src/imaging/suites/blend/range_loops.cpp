/*
 * Scales coverage samples in place by how far a tested value lies within a range. For bytes the
 * weight is read from the caller's table; for 16 bits BlendRangeRamp16 works it out for each
 * sample from the four ends of two ramps. The public loops differ in what they test, one plane or
 * the luminance of three, and in whether opacity and a mask take part. They pass null for what
 * they lack to Masked or GrayAlphaMasked, and both end in Weigh, which does all the writing.
 */
#include <algorithm>

#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace BlendSuite {
namespace {

// The tested byte is the index, so the table needs 256 entries and must outlive the loop: only its
// pointer is held.
auto WeightOf(const uint8_t* table) {
  return [table](uint8_t value) { return table[value]; };
}

auto WeightOf(const BlendRangeLimits& limits) {
  const auto widen = [](int16_t level) { return Sample8To16(Clamp8(level)); };
  // The ends are widened and sorted once, before the loop, so the two levels of a limit may come
  // in either order. The braces matter: this form of std::minmax returns a pair of values, while
  // the one with two arguments would return references to temporaries that are gone when the
  // lambda runs.
  return [rise = std::minmax({widen(limits.rising[0]), widen(limits.rising[1])}),
          fall = std::minmax({widen(limits.falling[0]), widen(limits.falling[1])})](uint16_t value) {
    return BlendRangeRamp16(value, rise.first, rise.second, fall.first, fall.second);
  };
}

template <class Sample, class Weights>
struct Loops {
  using Depth = SampleDepth<Sample>;
  using Colors = typename RangeLoops<Sample, Weights>::Colors;

  // `value_of` makes the tested value from the samples of `planes`.
  template <class ValueOf, class... Plane>
  static void Weigh(PlaneRows<Sample> coverage, PlaneRows<const Sample> mask, int32_t rows, int32_t columns,
                    Weights weights, const ValueOf& value_of, Plane... planes) {
    const auto weight_of = WeightOf(weights);
    // Without a mask the coverage is simply multiplied by the weight, and the mask's row bytes are
    // not used.
    if (mask.base == nullptr) {
      const auto weigh = [=](Sample& d, auto... samples) { d = Depth::Mul(weight_of(value_of(samples...)), d); };
      return ForSamples(rows, columns, weigh, coverage, planes...);
    }
    // The mask says how much of the loss applies. A mask of 0 takes nothing away and keeps the
    // coverage, and a full one takes away the whole share that the weight denies. With a weight of
    // a quarter and a mask of a half, three eighths of the coverage go.
    const auto weigh = [=](Sample& d, Sample m, auto... samples) {
      d -= Depth::Mul(Depth::Mul(Depth::kFull - weight_of(value_of(samples...)), d), m);
    };
    ForSamples(rows, columns, weigh, coverage, mask, planes...);
  }

  static void Masked(const Sample* value, Sample* coverage, const Sample* mask, int32_t rows, int32_t columns,
                     ptrdiff_t value_row_bytes, ptrdiff_t coverage_row_bytes, ptrdiff_t mask_row_bytes,
                     Weights weights) {
    Weigh(
        {coverage, coverage_row_bytes}, {mask, mask_row_bytes}, rows, columns, weights, [](Sample v) { return v; },
        PlaneRows{value, value_row_bytes});
  }

  static void GrayAlphaMasked(Colors colors, const Sample* alpha, Sample* coverage, const Sample* mask, int32_t rows,
                              int32_t columns, ptrdiff_t color_row_bytes, ptrdiff_t coverage_row_bytes,
                              ptrdiff_t mask_row_bytes, Weights weights) {
    // The pack is empty or holds one opacity. When it is empty the fold does nothing, and the
    // luminance is tested as it is.
    const auto gray = [](Sample red, Sample green, Sample blue, auto... opacity) {
      auto level = static_cast<Sample>(Luminance(red, green, blue));
      ((level = Depth::Mul(level, opacity)), ...);
      return level;
    };
    // The number of planes is settled here, before the loop, so no pixel has to test for a missing
    // alpha. Alpha is stepped with the row bytes of the colours and must be laid out like them.
    const auto weigh = [&](auto... planes) {
      Weigh({coverage, coverage_row_bytes}, {mask, mask_row_bytes}, rows, columns, weights, gray,
            PlaneRows{planes, color_row_bytes}...);
    };
    alpha != nullptr ? weigh(colors[0], colors[1], colors[2], alpha) : weigh(colors[0], colors[1], colors[2]);
  }

  static void Plain(const Sample* value, Sample* coverage, int32_t rows, int32_t columns, ptrdiff_t value_row_bytes,
                    ptrdiff_t coverage_row_bytes, Weights weights) {
    Masked(value, coverage, nullptr, rows, columns, value_row_bytes, coverage_row_bytes, 0, weights);
  }

  static void Gray(Colors colors, Sample* coverage, int32_t rows, int32_t columns, ptrdiff_t color_row_bytes,
                   ptrdiff_t coverage_row_bytes, Weights weights) {
    GrayAlpha(colors, nullptr, coverage, rows, columns, color_row_bytes, coverage_row_bytes, weights);
  }

  static void GrayAlpha(Colors colors, const Sample* alpha, Sample* coverage, int32_t rows, int32_t columns,
                        ptrdiff_t color_row_bytes, ptrdiff_t coverage_row_bytes, Weights weights) {
    GrayAlphaMasked(colors, alpha, coverage, nullptr, rows, columns, color_row_bytes, coverage_row_bytes, 0, weights);
  }

  static void GrayMasked(Colors colors, Sample* coverage, const Sample* mask, int32_t rows, int32_t columns,
                         ptrdiff_t color_row_bytes, ptrdiff_t coverage_row_bytes, ptrdiff_t mask_row_bytes,
                         Weights weights) {
    GrayAlphaMasked(colors, nullptr, coverage, mask, rows, columns, color_row_bytes, coverage_row_bytes, mask_row_bytes,
                    weights);
  }
};

using Loops8 = Loops<uint8_t, const uint8_t*>;
using Loops16 = Loops<uint16_t, const BlendRangeLimits&>;

// The ramp begins one level early, so that its first level has some weight and a ramp of no length is a step.
int32_t Ramp(int32_t into, int32_t length) {
  if (into < 0) return 0;
  // With a length of 3, levels 0, 1 and 2 get a quarter, a half and three quarters of full scale,
  // and level 3 gets all of it. With a length of 0 the first test already returns full scale. The
  // division is thus reached only for a length of at least 1, and a negative length can't make it
  // divide by zero.
  return into >= length ? kFull16 : static_cast<int32_t>((into + 1u) * kFull16 / (length + 1u));
}

}  // namespace

uint16_t BlendRangeRamp16(int32_t value, int32_t rise_start, int32_t rise_end, int32_t fall_start, int32_t fall_end) {
  const int32_t rising = Ramp(value - rise_start, rise_end - rise_start);
  const int32_t falling = Ramp(fall_end - value, fall_end - fall_start);
  // Normally both ramps must let the value pass, so the lesser counts. If the fall ends below the
  // start of the rise, the range is turned inside out and either ramp is enough: with a rise at
  // 100 and a fall at 50, both without length, 30 and 120 get full weight and 70 gets none.
  return static_cast<uint16_t>(fall_end >= rise_start ? std::min(rising, falling) : std::max(rising, falling));
}

// These references give the loops, which are local to this file, names that others can call. Each
// binds only if the loop's signature is exactly the declared type, so a change to one side alone
// doesn't compile.
RangeLoops8::Plain& BlendRangeWeight8 = Loops8::Plain;
RangeLoops8::Masked& BlendRangeWeightMasked8 = Loops8::Masked;
RangeLoops8::Gray& BlendRangeWeightGray8 = Loops8::Gray;
RangeLoops8::GrayAlpha& BlendRangeWeightGrayAlpha8 = Loops8::GrayAlpha;
RangeLoops8::GrayMasked& BlendRangeWeightGrayMasked8 = Loops8::GrayMasked;
RangeLoops8::GrayAlphaMasked& BlendRangeWeightGrayAlphaMasked8 = Loops8::GrayAlphaMasked;
RangeLoops16::Plain& BlendRangeWeight16 = Loops16::Plain;
RangeLoops16::Masked& BlendRangeWeightMasked16 = Loops16::Masked;
RangeLoops16::Gray& BlendRangeWeightGray16 = Loops16::Gray;
RangeLoops16::GrayAlpha& BlendRangeWeightGrayAlpha16 = Loops16::GrayAlpha;
RangeLoops16::GrayMasked& BlendRangeWeightGrayMasked16 = Loops16::GrayMasked;
RangeLoops16::GrayAlphaMasked& BlendRangeWeightGrayAlphaMasked16 = Loops16::GrayAlphaMasked;

}  // namespace BlendSuite
