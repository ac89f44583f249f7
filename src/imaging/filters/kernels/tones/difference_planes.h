// What one plane has more than another; 8 and 16 bits.
#pragma once

#include "imaging/filters/kernels/tones/tone_blend.h"

namespace FilterSuite {

// Second minus first.
template <class Sample>
void SignedDifference(PlaneRows<const Sample> first, PlaneRows<const Sample> second, PlaneRows<int16_t> difference,
                      int32_t rows, int32_t columns);
template <class Sample>
void AddSignedDifference(PlaneRows<const int16_t> difference, PlaneRows<Sample> target, int32_t rows, int32_t columns);

// How far the destination departs from the source, either way, goes through the tones.
template <class Sample>
void MaskedDifferenceTone(KernelArea<Sample> area, const MaskedTones<Sample>& tones);

}  // namespace FilterSuite
