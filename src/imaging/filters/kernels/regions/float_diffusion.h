// Smoothing in floats: along edges, and over the seams of 8 by 8 blocks. The steps report to the current progress
// scope.
#pragma once

#include <array>

#include "imaging/filters/kernels/regions/accumulators.h"

namespace FilterSuite {

// These convert between an accumulator of 8-bit or 16-bit data and floats from 0 to 255 or 256. Only whole levels pass.
template <class Sample>
void FixedToFloatKernel(PlaneRows<const int32_t> accumulator, PlaneRows<float> levels, int32_t rows, int32_t columns);
template <class Sample>
void FloatToFixedKernel(PlaneRows<const float> levels, PlaneRows<int32_t> accumulator, int32_t rows, int32_t columns);

// Each step reads the current plane, with a border of one pixel, and makes the other one current.
struct PlanePair {
  std::array<PlaneRows<float>, 2> planes;
  size_t current = 0;
};

struct DiffusionTensor {
  PlaneRows<float> across;  // strong at upright edges; it weighs the diffusion up and down
  PlaneRows<float> down;
  PlaneRows<float> mixed;
};

// Gradients below `edge` count as flat; `sharpness` from 0 to 1 holds the diffusion back at steep ones. Reach 2. A flat
// place with an `edge` of 0 is an assertion failure.
void DiffusionTensorKernel(PlaneRows<const float> levels, const DiffusionTensor& tensor, int32_t rows, int32_t columns,
                           double edge, double sharpness);
// `fidelity` draws the result back to the original.
void TensorDiffusionSteps(PlanePair& pair, PlaneRows<const float> original, const DiffusionTensor& tensor, int32_t rows,
                          int32_t columns, int32_t steps, double time_step, double fidelity);

// Adds the current plane's Laplacian, negated and more with each step, to the guide; with `is_blocked` to a plane that
// has the guide's Laplacian within the blocks and none across them. An `n` of -1 is an assertion failure.
void BlockPoissonSteps(PlanePair& pair, PlaneRows<const float> guide, int32_t rows, int32_t columns, int32_t steps,
                       double sigma, bool is_blocked, int16_t n);

// (a x + b)^gamma, with the sign of what stands in the brackets.
void FloatLinearPowerMap(KernelArea<float> area, float a, float b, float gamma);
// Never below 0.
void FloatWeightedSumKernel(const std::array<PlaneRows<const float>, 3>& sources, PlaneRows<float> destination,
                            int32_t rows, int32_t columns, const std::array<float, 3>& weights);

}  // namespace FilterSuite
