/*
 * Takes weighted means of 3 by 3 patches in whole numbers.
 */
#include "imaging/filters/kernels/blurs/smooth_kernels.h"

namespace FilterSuite {

template <class Sample>
void BlurKernel(KernelArea<Sample> area) {
  MapPatches(area, [](const Patch& p) { return (4 * p.c + p.Cross() + 4) >> 3; });
}

template <class Sample>
void BlurMoreKernel(KernelArea<Sample> area) {
  MapPatches(area, [](const Patch& p) { return (2 * (p.c + p.Cross()) + p.Corners() + 7) / 14; });
}

void Mean3x3Kernel(KernelArea<uint8_t> area) {
  // The largest product, (9 * 255 + 4) * 1864135, just fits 32 unsigned bits; one more bit of
  // fraction would overflow.
  constexpr uint32_t kNinth = (1 << 24) / 9;
  MapPatches(area, [](const Patch& p) { return uint32_t(p.Sum() + 4) * kNinth >> 24; });
}

INSTANTIATE_FOR_INTEGERS(BlurKernel);
INSTANTIATE_FOR_INTEGERS(BlurMoreKernel);

}  // namespace FilterSuite
