/*
 * Measures how a pixel differs from its eight neighbours and uses that to draw edges, trace
 * contours or shield edges from another kernel. The gradient kernels pass the length through the
 * context's mapping, so the mapping must be set before they run. The masked kernels use that
 * mapped length as the weight for mixing the source back into a blurred or sharpened result. The
 * source must be readable one pixel beyond the area.
 */
#include "imaging/filters/kernels/neighbours/edge_kernels.h"

#include "imaging/filters/kernels/blurs/smooth_kernels.h"
#include "imaging/filters/kernels/neighbours/sharpen_kernels.h"
#include "imaging/suites/sample_depth.h"
#include "imaging/suites/shared_tables.h"

namespace FilterSuite {
namespace {

// Gets the length without a square root, from the larger part and a table read by the ratio of the
// two in 256ths: 30 and 40 read entry 192. The ratio is at most 256. A larger part of 0 must
// return early, as it is the divisor, and the limit to kFull8 keeps the index within the mapping's
// 256 entries.
uint8_t MapGradient(int32_t across, int32_t down, const uint8_t* mapping) {
  const int32_t larger = std::max(std::abs(across), std::abs(down));
  const int32_t smaller = std::min(std::abs(across), std::abs(down));
  if (larger == 0) return mapping[0];
  return mapping[std::min(kHypotenuse[size_t(smaller * 256 / larger)] * larger >> 14, kFull8)];
}

// A gradient part can reach 4 * 32768 at this depth, whose square is 2^34, so the sum needs 64
// bits.
uint16_t MapGradient(int64_t across, int64_t down, const uint16_t* mapping) {
  return ReadCurve16(mapping, uint32_t(IntegerSquareRoot(across * across + down * down)));
}

template <class Sample>
void RunBesideEdges(KernelArea<Sample> area, const FilterContext& context, PlainKernel<Sample>* kernel) {
  // The mask needs a plane of its own because the destination is about to take the kernel's
  // result. The source is read again after that, so it must not overlap the destination.
  ScratchPlane<Sample> kept(area.rows, area.columns);
  EdgeMagnitudeKernel<Sample>({area.source, kept.Rows(), area.rows, area.columns}, context);
  kernel(area);
  ForSamples(
      area.rows, area.columns,
      [](Sample source, Sample weight, Sample& result) { result = SampleDepth<Sample>::Mix(result, source, weight); },
      area.source, kept.Source(), area.destination);
}

}  // namespace

template <class Sample>
void EdgeMagnitudeKernel(KernelArea<Sample> area, const FilterContext& context) {
  // Picks the pointer by its type: the 256 entries for bytes, the 4097 for 16 bits.
  const Sample* mapping = std::get<const Sample*>(std::pair(context.mapping, context.mapping16));
  MapPatches(area, [mapping](const Patch& p) {
    // If the west column is 0 and the other two are 100, the result is 400 across and 0 down.
    return MapGradient(2 * (p.e - p.w) + p.ne + p.se - p.nw - p.sw, 2 * (p.s - p.n) + p.sw + p.se - p.nw - p.ne,
                       mapping);
  });
}

template <class Sample>
void EdgeMaskedBlurMore(KernelArea<Sample> area, const FilterContext& context) {
  RunBesideEdges(area, context, BlurMoreKernel<Sample>);
}

template <class Sample>
void EdgeMaskedSharpen(KernelArea<Sample> area, const FilterContext& context) {
  RunBesideEdges(area, context, SharpenKernel<Sample>);
}

void TraceContourKernel(KernelArea<uint8_t> area, const FilterContext& context) {
  const int32_t lower = context.lower_level, upper = context.upper_level;
  const uint8_t ground = context.mapping[0], line = context.mapping[255];
  MapPatches(area, [=](const Patch& p) {
    // Only the pixel on the inner side of a level is marked, and corners do not count. With a
    // lower level of 100, a 120 beside a 90 becomes line, but this test leaves the 90 alone.
    // Levels of 0 and 255 can never be crossed, which switches the tests off.
    const bool borders_darker = p.c >= lower && std::min({p.n, p.s, p.w, p.e}) < lower;
    const bool borders_brighter = p.c <= upper && std::max({p.n, p.s, p.w, p.e}) > upper;
    return borders_darker || borders_brighter ? line : ground;
  });
}

// The variance would be a 81st; a 21st fills the byte.
void LocalDeviationKernel(KernelArea<uint8_t> area) {
  MapPatches(area, [](const Patch& p) {
    int32_t squares = 0;
    for (const int32_t value : {p.nw, p.n, p.ne, p.w, p.c, p.e, p.sw, p.s, p.se}) squares += value * value;
    // Nine times the squares less the square of the sum is 0 for a flat patch. It is greatest with
    // four or five pixels at 255 and the rest at 0: 1300500 / 21 is 61928, whose root is 248.
    return IntegerSquareRoot((9 * squares - p.Sum() * p.Sum()) / 21);
  });
}

INSTANTIATE_FOR_INTEGERS(EdgeMagnitudeKernel);
INSTANTIATE_FOR_INTEGERS(EdgeMaskedBlurMore);
INSTANTIATE_FOR_INTEGERS(EdgeMaskedSharpen);

}  // namespace FilterSuite
