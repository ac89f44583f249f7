// Noise that does not depend on how a picture is cut up: one long pattern is drawn beforehand, and for each row a place
// in it to start from. Drawing moves the shared random seed on, so it belongs to the calling thread.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// The minimal standard generator: 1 to 2^31 - 2.
uint32_t NextNoiseRandom();

// Each offset lies at least `least_distance` from the one before, the first from 0. A mask that leaves no such offset
// is an assertion failure.
void RandomRowOffsetsKernel(uint16_t* offsets, int32_t count, uint32_t mask, int32_t least_distance);

enum class NoiseDistribution { kUniform = 1, kGaussian };

// `amount` is the limit of uniform noise and the standard deviation of Gaussian noise, in the picture's levels.
void UniformNoiseKernel(int16_t* values, int32_t count, int32_t amount);
void GaussianNoiseKernel(int16_t* values, int32_t count, int16_t amount);
void NoiseValuesKernel(int16_t* values, int32_t count, int32_t amount, NoiseDistribution distribution);
void FloatNoiseValuesKernel(float* values, int32_t count, float amount, NoiseDistribution distribution);

// Adds the pattern from `row_offsets[offset.v + y] + offset.h` on to row y.
void AddNoiseRowsKernel(KernelArea<uint8_t> area, const int16_t* pattern, const uint16_t* row_offsets, VPoint offset);
// The same with what the context has; 8 bits, 16 bits and float.
template <class Sample>
void AddNoiseKernel(KernelArea<Sample> area, const FilterContext& context);

}  // namespace FilterSuite
