// Blurs over a pixel and its eight neighbours.
#pragma once

#include "imaging/filters/kernels/kernel_area.h"

namespace FilterSuite {

// 8 and 16 bits.
template <class Sample>
void BlurKernel(KernelArea<Sample> area);
template <class Sample>
void BlurMoreKernel(KernelArea<Sample> area);

// May lie one below the rounded mean.
void Mean3x3Kernel(KernelArea<uint8_t> area);

}  // namespace FilterSuite
