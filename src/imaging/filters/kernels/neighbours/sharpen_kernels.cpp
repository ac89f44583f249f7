/*
 * Sharpens by weights that add up to 4, so that flat areas keep their level.
 */
#include "imaging/filters/kernels/neighbours/sharpen_kernels.h"

namespace FilterSuite {

template <class Sample>
void SharpenKernel(KernelArea<Sample> area) {
  MapPatches(area, [](const Patch& p) { return ClampSample<Sample>((8 * p.c - p.Cross() + 2) >> 2); });
}

// A pixel of 100 among eight of 90 becomes 482 >> 2 = 120.
template <class Sample>
void SharpenMoreKernel(KernelArea<Sample> area) {
  MapPatches(area, [](const Patch& p) { return ClampSample<Sample>((12 * p.c - p.Cross() - p.Corners() + 2) >> 2); });
}

INSTANTIATE_FOR_INTEGERS(SharpenKernel);
INSTANTIATE_FOR_INTEGERS(SharpenMoreKernel);

}  // namespace FilterSuite
