/*
 * Sharpens by weighing the centre against its neighbours; the weights add up to 4, so flat areas
 * pass unchanged.
 */
#include "imaging/filters/kernels/sharpen_kernels.h"


#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

template <class Sample>
void SharpenKernel(KernelArea<Sample> area) {
  // A centre of 100 among 80s gives (800 - 320 + 2) >> 2 = 120.
  MapPatches(area, [](const Patch& p) { return ClampSample<Sample>((8 * p.c - p.Cross() + 2) >> 2); });
}

template <class Sample>
void SharpenMoreKernel(KernelArea<Sample> area) {
  // With the corners the same centre gives 140.
  MapPatches(area, [](const Patch& p) { return ClampSample<Sample>((12 * p.c - p.Cross() - p.Corners() + 2) >> 2); });
}

template PlainKernel<uint8_t> SharpenKernel;
template PlainKernel<uint16_t> SharpenKernel;
template PlainKernel<uint8_t> SharpenMoreKernel;
template PlainKernel<uint16_t> SharpenMoreKernel;

}  // namespace FilterSuite
