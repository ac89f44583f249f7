// Plain means of squares and runs, by running sums: the time does not grow with their size. Integer means are rounded
// exactly, so that a flat plane stays what it is. 8 bits, 16 bits and float.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

template <class Sample>
void BoxBlurKernel(KernelArea<Sample> area, int32_t radius);
// The run begins at the pixel.
template <class Sample>
void HorizontalBoxPass(KernelArea<Sample> area, int32_t length);
template <class Sample>
void VerticalBoxPass(KernelArea<Sample> area, int32_t length);

// Put boxes into the context, and answer their reach. The first takes up to 15 that come close to a Gaussian blur of
// this standard deviation (16.16) when they follow each other, and aims at five or three that do most of the work.
int32_t MakeBoxPasses(FilterContext& context, int32_t radius, bool three_passes);
int32_t SetSingleBoxPass(FilterContext& context, int32_t radius);

// The context's boxes one after the other.
template <class Sample>
void BoxSequenceKernel(KernelArea<Sample> area, const FilterContext& context);
template <class Sample>
void HorizontalBoxSequence(KernelArea<Sample> area, const FilterContext& context);
template <class Sample>
void VerticalBoxSequence(KernelArea<Sample> area, const FilterContext& context);

// A run of the context's motion around the pixel; one of even length reaches further right or down.
template <class Sample>
void HorizontalRunKernel(KernelArea<Sample> area, const FilterContext& context);
template <class Sample>
void VerticalRunKernel(KernelArea<Sample> area, const FilterContext& context);

}  // namespace FilterSuite
