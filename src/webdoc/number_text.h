#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// The number with zeros in front, so that it has at least that many digits.
inline std::u16string ZeroPadded(uint32_t number, size_t digits) {
  std::u16string text;
  for (; number != 0 || text.size() < digits; number /= 10) text.insert(text.begin(), char16_t(u'0' + number % 10));
  return text;
}
