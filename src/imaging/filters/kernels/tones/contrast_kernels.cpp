/*
 * Turns the difference between a plane and its blur into high-pass, sharpened or offset results.
 * Where the destination holds the blur, `JoinWithBlur` reads it and overwrites it pixel by pixel,
 * so the blur has to be made first. The overloads of `Sharpened` let the unsharp templates choose
 * the arithmetic by sample type. The envelope kernel stands apart and compares pixels with sliding
 * windows along each row.
 */
#include "imaging/filters/kernels/tones/contrast_kernels.h"

#include <functional>
#include <type_traits>

#include "imaging/effects/window_extreme.h"
#include "imaging/suites/sample_depth.h"

namespace FilterSuite {
namespace {

template <class Sample, class Work>
void JoinWithBlur(KernelArea<Sample> area, const Work& work) {
  ForSamples(
      area.rows, area.columns, [work](Sample source, Sample& blur) { blur = work(source, blur); }, area.source,
      area.destination);
}

uint8_t Sharpened(uint8_t target, uint8_t source, uint8_t blur, const UnsharpSettings& settings) {
  // A pixel darker than its blur has a positive difference, and taking off the correction darkens
  // it further.
  return Clamp8(target - settings.GetCorrection8(blur - source));
}

uint16_t Sharpened(uint16_t target, uint16_t source, uint16_t blur, const UnsharpSettings& settings) {
  return ClampSample<uint16_t>(target - settings.GetCorrection16(blur - source));
}

float Sharpened(float target, float source, float blur, const UnsharpSettings& settings) {
  const float change = (blur - source) * float(settings.GetAmount() / 100.0);
  const auto threshold = float(settings.GetThreshold() / 255.0);
  // Takes the threshold off the change too, so there is no jump where it is passed. At an amount
  // of 200 and a threshold of 51, a difference of 0.2 becomes 0.4 and then 0.2.
  return target - (change > threshold ? change - threshold : change < -threshold ? change + threshold : 0);
}

}  // namespace

template <class Sample>
void HighPassDifferenceKernel(KernelArea<Sample> area) {
  JoinWithBlur(area, [](Sample source, Sample blur) {
    const auto result = source - blur + SampleDepth<Sample>::kHalf;
    if constexpr (std::is_same_v<Sample, float>)
      return result;
    else
      return ClampSample<Sample>(result);
  });
}

template <class Sample>
void UnsharpKernel(KernelArea<Sample> area, const FilterContext& context) {
  JoinWithBlur(area, [&](Sample source, Sample blur) { return Sharpened(source, source, blur, context.unsharp); });
}

template <class Sample>
void UnsharpApplyKernel(PlaneRows<const Sample> source, PlaneRows<const Sample> blur, PlaneRows<Sample> target,
                        int32_t rows, int32_t columns, const FilterContext& context) {
  ForSamples(
      rows, columns,
      [&](Sample sharp, Sample blurred, Sample& result) {
        // `result` still holds the target here; the other two planes only supply the difference.
        result = Sharpened(result, sharp, blurred, context.unsharp);
      },
      source, blur, target);
}

void OffsetDifferenceKernel(KernelArea<uint8_t> area, int32_t offset) {
  // The 64-bit offset keeps the sum from overflowing, however large the offset is.
  JoinWithBlur(area,
               [=](uint8_t source, uint8_t blur) { return ClampSample<uint8_t>(source - blur + int64_t{offset}); });
}

// Windows stop at the ends of the row.
void EnvelopeContrastKernel(PlaneRows<const uint8_t> first, PlaneRows<const uint8_t> second,
                            PlaneRows<uint8_t> contrast, int32_t rows, int32_t columns, int32_t width) {
  // `std::clamp` below needs an upper bound that isn't under 0.
  if (columns < 1) return;
  // Now a window of `width` + 1 pixels fits into the row.
  width = std::clamp(width, 0, columns - 1);
  std::vector<uint8_t> maxima, minima;
  for (int32_t y = 0; y < rows; ++y) {
    maxima.assign(first.Row(y), first.Row(y) + columns);
    minima.assign(second.Row(y), second.Row(y) + columns);
    TakeWindowExtreme(std::span(maxima), 1, width + 1, std::less());
    TakeWindowExtreme(std::span(minima), 1, width + 1, std::greater());
    for (int32_t x = 0; x < columns; ++x) {
      // The window that ends with the pixel and the one that starts with it, moved inwards at the
      // ends of the row. With 10 columns and a width of 3, pixel 1 uses starts 0 and 1, pixel 8
      // uses 5 and 6.
      for (const int32_t start : {std::max(x - width, 0), std::min(x, columns - 1 - width)}) {
        // Both windows contain the pixel itself, so neither difference is negative. One of 30
        // above the minimum and 20 below the maximum gives 20.
        const auto standing =
            uint8_t(std::min(second.Row(y)[x] - minima[size_t(start)], maxima[size_t(start)] - first.Row(y)[x]));
        // Only raises the value, so the plane must hold a valid start, and several calls can build
        // on each other.
        contrast.Row(y)[x] = std::max(contrast.Row(y)[x], standing);
      }
    }
  }
}

INSTANTIATE_FOR_ALL_DEPTHS(HighPassDifferenceKernel);
INSTANTIATE_FOR_ALL_DEPTHS(UnsharpKernel);
INSTANTIATE_PROCEDURE(UnsharpApplyKernel<uint16_t>);
INSTANTIATE_PROCEDURE(UnsharpApplyKernel<float>);

}  // namespace FilterSuite
