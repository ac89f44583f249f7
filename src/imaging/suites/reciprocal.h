// Divides many numbers by one divisor with a multiplication and a shift each (after Granlund and Montgomery).
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>

struct ReciprocalMultiplier {
  int32_t multiplier;  // less 2^32
  int32_t shift;
  int32_t sign;  // -1 for a negative divisor, else 0

  // Exact for every number, rounded toward zero.
  constexpr int32_t Divide(int32_t number) const {
    const int64_t high = (int64_t{multiplier} * number) >> 32;
    const int64_t quotient = ((number + high) >> shift) + (number < 0 ? 1 : 0);
    return static_cast<int32_t>((quotient ^ sign) - sign);
  }

  friend constexpr bool operator==(const ReciprocalMultiplier&, const ReciprocalMultiplier&) = default;
};

// The divisor must not be 0.
constexpr ReciprocalMultiplier ComputeReciprocalMultiplier(int32_t divisor) {
  const auto magnitude = static_cast<uint64_t>(divisor < 0 ? -int64_t{divisor} : divisor);
  const int bits = std::max(1, static_cast<int>(std::bit_width(magnitude - 1)));
  return {.multiplier = static_cast<int32_t>((uint64_t{1} << (31 + bits)) / magnitude + 1),
          .shift = bits - 1,
          .sign = divisor < 0 ? -1 : 0};
}
