#pragma once

#include <algorithm>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>
#include <type_traits>

// The nearest whole number that the target type can hold; halves go away from zero, what is no number gives 0.
template <std::integral Whole>
Whole RoundTo(double value) {
  if (value != value) return 0;
  double rounded = value < 0 ? -std::floor(0.5 - value) : std::floor(value + 0.5);
  if (rounded <= double(std::numeric_limits<Whole>::min())) return std::numeric_limits<Whole>::min();
  if (rounded >= double(std::numeric_limits<Whole>::max())) return std::numeric_limits<Whole>::max();
  return Whole(rounded);
}

inline int32_t RoundToLong(double value) { return RoundTo<int32_t>(value); }

// The same number, or the nearest one that the target type can hold.
template <std::integral Whole>
requires(sizeof(Whole) < sizeof(int64_t)) constexpr Whole Saturate(int64_t value) {
  return Whole(
      std::clamp(value, int64_t(std::numeric_limits<Whole>::min()), int64_t(std::numeric_limits<Whole>::max())));
}

// How many pieces of `size` it takes to hold `count`, which isn't negative.
template <std::integral Whole>
constexpr Whole DivideUp(Whole count, std::type_identity_t<Whole> size) {
  return (count + size - 1) / size;
}
