// The weighted mean under a shape. As the shape moves along a row only the places count where its weights change, so
// that a disc costs its outline.
#pragma once

#include <vector>

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

struct ShapedKernel {
  // Weights or their changes, at a distance from the pixel.
  struct Term {
    int32_t row;
    int32_t column;
    int32_t weight;
  };

  // The pixel lies at (rows / 2, columns / 2).
  ShapedKernel(PlaneRows<const uint8_t> matrix, int32_t rows, int32_t columns);

  std::vector<Term> weights;
  std::vector<Term> edges;  // what the step from this pixel to the next adds
  int64_t total = 0;
};

// With the context's shape; one without weight copies. 8 bits, 16 bits and float.
template <class Sample>
void ShapedKernelConvolution(KernelArea<Sample> area, const FilterContext& context);

}  // namespace FilterSuite
