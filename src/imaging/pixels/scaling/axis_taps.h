#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

// Which samples of one axis make up each sample of the scaled axis, and with which weights.
struct AxisTaps {
  static constexpr int kWeightBits = 14;  // the weights of a sample add up to 1 << kWeightBits
  static constexpr int32_t kWeightOne = 1 << kWeightBits;

  int count = 0;                 // taps of each sample; those it doesn't need have the weight 0
  std::vector<int32_t> first;    // the first source sample of each; taps may lie before or behind the span
  std::vector<int16_t> weights;  // `count` for each sample

  std::span<const int16_t> GetWeights(size_t sample) const { return {&weights[sample * size_t(count)], size_t(count)}; }
};

// Weights of the four samples around a position that lies `fraction` behind the second of them. Cubic, a = -0.75.
std::array<int16_t, 4> MakeCubicWeights(double fraction);

// The taps for scaling the samples from `low` to `high` to `target_count`. Enlarging and slight reductions look between
// neighbours; stronger reductions take a weighted mean of all samples around each new one, whatever the method.
AxisTaps MakeAxisTaps(int32_t low, int32_t high, int32_t target_count, bool bicubic);
