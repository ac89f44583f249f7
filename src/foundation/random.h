#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "foundation/modulo.h"

// A quick source of random numbers: the same seed gives the same numbers on every machine. Not for secrets.
class SubtractiveRandom {
 public:
  explicit SubtractiveRandom(uint32_t seed);
  explicit SubtractiveRandom(std::string_view name);  // seeds with the hash of the name

  uint16_t Next16();
  uint32_t Next32() {
    const uint32_t high = Next16();
    return high << 16 | Next16();
  }
  uint32_t NextBelow(uint32_t limit);  // 0 to limit - 1; a limit of 0 fails an assertion

 private:
  void Refill();

  std::array<uint16_t, 55> values_;
  size_t left_ = 0;  // values not yet drawn, taken from the last to the first
};

// A generator that starts differently each time; every thread has its own.
SubtractiveRandom& GetProcessRandom();
inline uint16_t DrawRandom16() { return GetProcessRandom().Next16(); }

inline constexpr int32_t kMinimalStandardModulus = 0x7FFFFFFF;

// One step of the minimal standard generator, for stored seeds that stand for a certain noise. 0 stays 0.
constexpr int32_t NextMinimalStandard(int32_t state) {
  return int32_t(Modulo(int64_t{state} * 16807, kMinimalStandardModulus));
}
