#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

namespace platform {

// What a table has beside a key, or else `otherwise`.
template <class Key, class Value, size_t kCount>
constexpr Value LookUp(const std::pair<Key, Value> (&table)[kCount], std::type_identity_t<Key> key,
                       std::type_identity_t<Value> otherwise = {}) {
  for (const auto& [known, value] : table)
    if (known == key) return value;
  return otherwise;
}

}  // namespace platform
