// Kernels that push a pixel away from its neighbours; 8 and 16 bits, reach 1.
#pragma once

#include "imaging/filters/kernels/kernel_area.h"

namespace FilterSuite {

template <class Sample>
void SharpenKernel(KernelArea<Sample> area);
template <class Sample>
void SharpenMoreKernel(KernelArea<Sample> area);

}  // namespace FilterSuite
