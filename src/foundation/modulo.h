#pragma once

#include <concepts>
#include <type_traits>

// Where `position` falls in something that repeats: 0 to `period` - 1, for negative positions too.
template <std::signed_integral Whole>
constexpr Whole Modulo(Whole position, std::type_identity_t<Whole> period) {
  const Whole rest = position % period;
  return rest < 0 ? rest + period : rest;
}
