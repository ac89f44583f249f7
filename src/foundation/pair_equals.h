#pragma once

#include <bit>
#include <cstdint>
#include <type_traits>

// Whether both 32-bit words of two records are equal, for such as points and pairs of identifiers.
template <class Pair>
requires(sizeof(Pair) == sizeof(uint64_t) &&
         std::has_unique_object_representations_v<Pair>) constexpr bool PairEquals(const Pair& a, const Pair& b) {
  return std::bit_cast<uint64_t>(a) == std::bit_cast<uint64_t>(b);
}
