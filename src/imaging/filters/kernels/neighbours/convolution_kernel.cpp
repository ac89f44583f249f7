/*
 * Holds a convolution as a list of weighted taps and applies it to an area. Each output row is
 * summed tap by tap in a wider or equal type, then a finishing step brings in the scale and offset
 * as the depth requires. Integer results are clamped to their range; float results are not.
 */
#include "imaging/filters/kernels/neighbours/convolution_kernel.h"

#include <type_traits>

#include "foundation/exceptions.h"

TConvolutionKernel::TConvolutionKernel(int16_t scale, int16_t offset) : scale_(scale), offset_(offset) {
  // The kernels divide by the scale without a test of their own, so 0 is refused here.
  if (scale == 0) NanoTrellis::ThrowAssertionFailed();
}

void TConvolutionKernel::AddTap(int16_t row, int16_t column, int16_t weight) {
  // A tap of weight 0 would cost a pass over each row and could widen the extent for nothing. Taps
  // at the same place are not merged; their weights add up in the sum.
  if (weight != 0) taps_.push_back({row, column, weight});
}

VRect TConvolutionKernel::GetExtent() const {
  VRect extent;
  // Bottom and right are the last tap's own row and column, not one beyond: taps at (-1, 0) and
  // (1, 2) give -1, 0, 1, 2.
  for (const Tap& tap : taps_) extent = extent.Union({tap.row, tap.column, tap.row, tap.column});
  return extent;
}

namespace FilterSuite {
namespace {

// Tap by tap along a row, so that the loop vectorises and floats are added in the order of the taps.
template <class Sum, class Sample, class Weigh, class Finish>
void Convolve(KernelArea<Sample> area, const TConvolutionKernel& kernel, const Weigh& weigh, const Finish& finish) {
  std::vector<Sum> sums;
  for (int32_t y = 0; y < area.rows; ++y) {
    // Sets the sums back to 0 for each row while reusing the memory.
    sums.assign(size_t(area.columns), 0);
    for (const TConvolutionKernel::Tap& tap : kernel.GetTaps()) {
      const Sample* from = area.source.Row(y + tap.row) + tap.column;
      const Sum weight = weigh(tap.weight);
      for (size_t x = 0; x < sums.size(); ++x) sums[x] += weight * from[x];
    }
    std::ranges::transform(sums, area.destination.Row(y), finish);
  }
}

}  // namespace

template <class Sample>
void TapListConvolution(KernelArea<Sample> area, const FilterContext& context) {
  const TConvolutionKernel& kernel = *context.taps;
  if (area.IsEmpty() || kernel.GetTaps().empty()) return;
  const int32_t scale = kernel.GetScale(), offset = kernel.GetOffset();
  if constexpr (std::is_same_v<Sample, float>) {
    Convolve<float>(
        area, kernel, [=](int16_t weight) { return float(weight) / float(scale); },
        [=](float sum) { return sum + float(offset / 255.0); });
  } else {
    // Doubles hold these sums exactly. With 8 bits the quotient is rounded down, with 16 bits towards zero.
    Convolve<double>(
        area, kernel, [](int16_t weight) { return weight; },
        [=](double sum) {
          // Half the scale is added for rounding. With scale 4 and sum -11 the quotient is -2.25:
          // 8 bits give -3, 16 bits give -2. The offset comes before the clamp, so it can lift a
          // negative result into range; at 16 bits an offset of 255 becomes 32768.
          const double quotient = (sum + scale / 2) / scale;
          const auto whole = int64_t(quotient);
          return ClampSample<Sample>(sizeof(Sample) == 1 ? whole - (quotient < double(whole)) + offset
                                                         : whole + ((offset * 257 + 1) >> 1));
        });
  }
}

INSTANTIATE_FOR_ALL_DEPTHS(TapListConvolution);

}  // namespace FilterSuite
