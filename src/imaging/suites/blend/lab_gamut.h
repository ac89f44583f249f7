// Brings the a and b of a Lab colour back into their scale after blending. Both move towards the middle by the same
// factor, so the hue stays.
#pragma once

#include <cstdint>
#include <cstdlib>

#include "imaging/suites/sample_depth.h"

namespace BlendSuite {

template <class Sample, class Value>
constexpr void ClipLabGamut(Value& a, Value& b) {
  constexpr int64_t kHalf = SampleDepth<Sample>::kHalf;
  struct Factor {
    int64_t limit;
    int64_t distance;
  };
  const auto factor_of = [](int64_t value) -> Factor {
    if (value > SampleDepth<Sample>::kFull) return {kHalf - 1, value - kHalf};
    return value < 0 ? Factor{kHalf, kHalf - value} : Factor{1, 1};
  };
  const Factor of_a = factor_of(a), of_b = factor_of(b);
  const auto [limit, distance] = of_b.distance * of_a.limit < of_a.distance * of_b.limit ? of_a : of_b;
  if (limit == distance) return;
  for (Value* value : {&a, &b}) {
    const int64_t size = (std::abs(*value - kHalf) * limit + distance / 2) / distance;
    *value = static_cast<Value>(*value > kHalf ? kHalf + size : kHalf - size);
  }
}

inline void ClipLabGamut8(int16_t& a, int16_t& b) { ClipLabGamut<uint8_t>(a, b); }
inline void ClipLabGamut16(int32_t& a, int32_t& b) { ClipLabGamut<uint16_t>(a, b); }

}  // namespace BlendSuite
