// Narrow blurs: each pixel is weighed with its neighbours along the row, and then along the column.
#pragma once

#include <span>
#include <vector>

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

inline constexpr int16_t kMaxWeights = 101;
inline constexpr int32_t kWeightTotal = 256;
inline constexpr int32_t kMaxWeightedRadius = 2 << 16;  // wider blurs are made of boxes

void GetWeightLimits(int16_t& count, int32_t& total);

// The weights for a standard deviation in 16.16 pixels. They are symmetric, add up to 256, and the outermost aren't 0.
std::vector<uint16_t> MakeGaussianWeights(int32_t radius);
void SetSeparableWeights(FilterContext& context, const uint32_t* weights, int32_t radius);

// These use the context's weights, which also give the reach; 8 bits, 16 bits and float.
template <class Sample>
void HorizontalWeightedPass(KernelArea<Sample> area, const FilterContext& context);
template <class Sample>
void VerticalWeightedPass(KernelArea<Sample> area, const FilterContext& context);
template <class Sample>
void SeparableWeightedBlur(KernelArea<Sample> area, const FilterContext& context);

// The largest shift up to 23 after which 255 times the weight still fits 32 bits, or -1.
int32_t FindWeightShift(int32_t weight);

}  // namespace FilterSuite
