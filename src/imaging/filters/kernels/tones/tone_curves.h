// Curves that bring floating samples of any brightness into the range of a screen. What is not positive becomes 0.
#pragma once

#include <array>

#include "imaging/filters/kernels/kernel_area.h"

namespace FilterSuite {

// ln(x + epsilon); the extremes of the results are folded into the two running values.
void FloatLogKernel(KernelArea<float> area, float& minimum, float& maximum, float epsilon);

// x / (x + 1)
void CompressKernel(KernelArea<float> area);
// (a x)^b
void PowerKernel(KernelArea<float> area, float a, float b);

// The same curves on a colour's luminance, so that its channels keep their ratios.
using LuminanceWeights = std::array<float, 3>;

// Pixels of four floats, of which the first is copied; the area's columns count pixels.
void CompressColourKernel(KernelArea<float> area, const LuminanceWeights& weights);
void PowerColourKernel(KernelArea<float> area, const LuminanceWeights& weights, float a, float b);

// Three planes, in place.
using ColourPlanes = std::array<PlaneRows<float>, 3>;
void CompressColourPlanes(const ColourPlanes& planes, int32_t rows, int32_t columns, const LuminanceWeights& weights);
void PowerColourPlanes(const ColourPlanes& planes, int32_t rows, int32_t columns, const LuminanceWeights& weights,
                       float a, float b);

}  // namespace FilterSuite
