// Kernels that hold a plane against its blur. The destination comes with the blur and leaves with the result.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// Source minus blur, about mid-grey. These two serve 8 bits, 16 bits and float, which is not limited to its range.
template <class Sample>
void HighPassDifferenceKernel(KernelArea<Sample> area);
template <class Sample>
void UnsharpKernel(KernelArea<Sample> area, const FilterContext& context);

// Sharpens a third plane by the difference of two others; 16 bits and float.
template <class Sample>
void UnsharpApplyKernel(PlaneRows<const Sample> source, PlaneRows<const Sample> blur, PlaneRows<Sample> target,
                        int32_t rows, int32_t columns, const FilterContext& context);

// Source minus blur plus the offset.
void OffsetDifferenceKernel(KernelArea<uint8_t> area, int32_t offset);

// Raises `contrast` to how far a pixel stands from both ends of the range of the `width` + 1 pixels that end or start
// with it: from the maximum in the first plane and from the minimum in the second.
void EnvelopeContrastKernel(PlaneRows<const uint8_t> first, PlaneRows<const uint8_t> second,
                            PlaneRows<uint8_t> contrast, int32_t rows, int32_t columns, int32_t width);

// One of the blurs with the kernel that follows it.
template <class Sample, ContextKernel<Sample>* kBlur>
void BlurThenHighPass(KernelArea<Sample> area, const FilterContext& context) {
  kBlur(area, context);
  HighPassDifferenceKernel(area);
}

template <class Sample, ContextKernel<Sample>* kBlur>
void BlurThenUnsharp(KernelArea<Sample> area, const FilterContext& context) {
  kBlur(area, context);
  UnsharpKernel(area, context);
}

}  // namespace FilterSuite
