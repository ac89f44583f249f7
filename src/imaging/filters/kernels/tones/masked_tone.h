// The steps of lifting shadows and holding back highlights, pixel by pixel; 8 and 16 bits.
#pragma once

#include <array>

#include "imaging/filters/kernels/tones/tone_blend.h"

namespace FilterSuite {

// The two tones, then the midtone curve, which acts most on mid-grey. Colours take the new lightness; a negative
// correction moves them towards grey as far as it has changed, a positive one away from it.
template <class Sample>
void MaskedToneBlendRGB(const ThreePlanes<const Sample>& source, const ThreePlanes<Sample>& destination, int32_t rows,
                        int32_t columns, const MaskedTones<Sample>& tones, const Sample* midtones, double correction);
template <class Sample>
void MaskedToneBlendGray(KernelArea<Sample> area, const MaskedTones<Sample>& tones, const Sample* midtones,
                         double exponent);

// Adds numerator / denominator, times a tent that falls from 1 at the centre to 0 at the radius (both of 255). The sum
// wraps round.
template <class Sample>
void RangeWeightAccumulate(double centre, double radius, PlaneRows<const Sample> samples,
                           PlaneRows<const Sample> numerator, PlaneRows<const Sample> denominator,
                           PlaneRows<Sample> sum, int32_t rows, int32_t columns);

// Each sample's weight from the table, and the sample times it.
template <class Sample>
void TableWeightPlanes(KernelArea<Sample> weighted, PlaneRows<Sample> weights, const uint8_t table[256]);

// Mixes from the luminance at 0 to the brightest channel at 1.
template <class Sample>
void LuminanceMaximumMix(const ThreePlanes<const Sample>& source, PlaneRows<Sample> destination, int32_t rows,
                         int32_t columns, double mix);

// Adds to the counters, by the level in 8 bits.
template <class Sample>
void PlaneHistogram(PlaneRows<const Sample> source, int32_t rows, int32_t columns, uint64_t counters[256]);

// The correction for the two colour channels of Lab. `source` is the old lightness, a and b.
template <class Sample>
void PullTowardNeutral(const ThreePlanes<const Sample>& source, PlaneRows<const Sample> new_lightness,
                       PlaneRows<Sample> a, PlaneRows<Sample> b, int32_t rows, int32_t columns, double correction);

}  // namespace FilterSuite
