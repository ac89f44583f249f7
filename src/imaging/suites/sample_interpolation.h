// Samples between samples, for the procedures that magnify and halve small pictures.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/suites/sample_depth.h"

// The weight of `to` runs to 255; both ends are exact.
template <class Sample>
constexpr Sample Interpolate(Sample from, Sample to, uint32_t weight) {
  const uint32_t sum = to * weight + from * (255 - weight) + 128;
  return Sample((sum + (sum >> 8)) >> 8);  // for 16 bits a little less than a 255th
}

// Mixes `samples[0]`, its right neighbour and the two that lie `stride` samples further; the weights run to 255.
template <class Sample>
constexpr Sample Bilinear(const Sample* samples, ptrdiff_t stride, uint8_t across, uint8_t down) {
  return Interpolate(Interpolate(samples[0], samples[1], across),
                     Interpolate(samples[stride], samples[stride + 1], across), down);
}

// The low pass before halving, over five samples around `c`.
template <class Sample>
constexpr Sample HalfBandTap(int32_t a, int32_t b, int32_t c, int32_t d, int32_t e) {
  return SampleDepth<Sample>::Clamp((9 * (b + d) + 16 * c - a - e + 16) >> 5);
}
