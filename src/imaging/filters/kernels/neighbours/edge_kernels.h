// Kernels that find edges, and those that work only beside them or only on them. All reach one pixel.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// The length of the Sobel gradient through the context's mapping. These three serve 8 and 16 bits.
template <class Sample>
void EdgeMagnitudeKernel(KernelArea<Sample> area, const FilterContext& context);
// Where the gradient gives full scale, these two leave the source.
template <class Sample>
void EdgeMaskedBlurMore(KernelArea<Sample> area, const FilterContext& context);
template <class Sample>
void EdgeMaskedSharpen(KernelArea<Sample> area, const FilterContext& context);

// The mapping's last entry along the context's two levels, its first everywhere else.
void TraceContourKernel(KernelArea<uint8_t> area, const FilterContext& context);

// How much the nine pixels differ: 0 to 248.
void LocalDeviationKernel(KernelArea<uint8_t> area);

}  // namespace FilterSuite
