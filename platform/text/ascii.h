// The letters and digits of ASCII, for keys, file formats and protocols. No locale has a say in them.
#pragma once

#include <string>
#include <string_view>

namespace platform {

constexpr bool IsASCIIDigit(char32_t unit) { return unit >= '0' && unit <= '9'; }
constexpr bool IsASCIILetter(char32_t unit) { return (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z'); }
constexpr bool IsASCIILetterOrDigit(char32_t unit) { return IsASCIILetter(unit) || IsASCIIDigit(unit); }

// All other bytes stay as they are.
inline std::string ToLowerASCII(std::string_view text) {
  std::string lower(text);
  for (char& byte : lower) byte = byte >= 'A' && byte <= 'Z' ? char(byte - 'A' + 'a') : byte;
  return lower;
}

}  // namespace platform
