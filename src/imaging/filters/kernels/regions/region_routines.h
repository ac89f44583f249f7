// The larger steps of the region operations, on plain memory.
#pragma once

#include "imaging/filters/kernels/kernel_area.h"

namespace FilterSuite {

// What `GuidedRelaxation` takes as the source's texture. The outermost pixels aren't written. 8 and 16 bits.
template <class Sample>
void LaplacianGuidance(PlaneRows<const Sample> source, PlaneRows<int32_t> guidance, int32_t rows, int32_t columns);

// Repeats a pattern; one that is larger than the area is an assertion failure.
void TilePlane(KernelArea<int32_t> area, int32_t pattern_rows, int32_t pattern_columns);

struct FloatDiffusionSettings {
  int32_t steps;
  int32_t sharpness;  // percent
  int32_t edge;       // fiftieths of a level, above 1
  int32_t speed;      // of 256
  int32_t border;     // that is read; at least 2
};

// Smooths an accumulator of 8-bit or 16-bit data along its edges; more gently at a reduced level.
void FloatDiffusionRegion(PlaneRows<int32_t> accumulator, int32_t rows, int32_t columns,
                          const FloatDiffusionSettings& settings, int16_t level, int16_t sample_bits);

// `BlockPoissonSteps` in place, with the plane as its own guide. Reach 1.
void FloatBlockSmoothing(PlaneRows<float> plane, int32_t rows, int32_t columns, int32_t steps, int32_t percent,
                         bool is_blocked, int16_t n);

}  // namespace FilterSuite
