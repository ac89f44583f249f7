#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>

// A number that identifies one kind of thing and can't be taken for the number of another kind:
//   using LayerID = StrongId<struct LayerIDTag>;
template <class Tag, class Number = int32_t>
struct StrongId {
  Number value = 0;

  constexpr StrongId() = default;
  constexpr explicit StrongId(Number number) : value(number) {}

  friend constexpr auto operator<=>(const StrongId&, const StrongId&) = default;
};

template <class Tag, class Number>
struct std::hash<StrongId<Tag, Number>> {
  size_t operator()(const StrongId<Tag, Number>& id) const noexcept { return std::hash<Number>()(id.value); }
};
