#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

#include "imaging/suites/sample_math.h"

// Scaling mixes samples along one axis. It does so for many neighbouring lines at once, which share their weights.
inline constexpr int32_t kMixedLines = 128;  // at most
inline constexpr int kMixingWeightBits = 14;

// Mixes the samples that lie `step` bytes apart, one for each weight, on each of `lines` lines. 16384 is the weight 1.
inline void MixSamples(const uint8_t* samples, ptrdiff_t step, std::span<const int16_t> weights, int32_t lines,
                       uint8_t* result) {
  std::array<int32_t, kMixedLines> sums;
  std::fill_n(sums.begin(), lines, 1 << (kMixingWeightBits - 1));
  for (const int16_t weight : weights) {
    if (weight != 0) {
      for (int32_t i = 0; i < lines; ++i) sums[size_t(i)] += int16_t{samples[i]} * weight;
    }
    samples += step;
  }
  for (int32_t i = 0; i < lines; ++i) result[i] = Clamp8(sums[size_t(i)] >> kMixingWeightBits);
}

inline void MixSamples(const float* samples, ptrdiff_t step, std::span<const int16_t> weights, int32_t lines,
                       float* result) {
  std::array<float, kMixedLines> sums{};
  for (const int16_t weight : weights) {
    for (int32_t i = 0; i < lines; ++i) sums[size_t(i)] += samples[i] * float(weight);
    samples += step;
  }
  for (int32_t i = 0; i < lines; ++i) result[i] = sums[size_t(i)] / (1 << kMixingWeightBits);
}

// Colours that were multiplied by their alphas count as much as they are seen: this divides what was mixed of them by
// what was mixed of the alphas. Where that is nothing the colour is 0.
inline void DivideByShares(const float* sums, const float* shares, size_t count, uint8_t* result) {
  for (size_t i = 0; i < count; ++i) {
    const float color = sums[i] / shares[i] + 0.5f;
    result[i] = uint8_t(color > 0 ? color < 255 ? color : 255 : 0);
  }
}
