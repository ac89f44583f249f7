/*
 * Turns numbers into hexadecimal digits, for text of any character type.
 */
#pragma once

#include <cstdint>
#include <string>

enum class HexLetters : char { kUpper = 'A', kLower = 'a' };

// The value has to be 0 to 15; 11 gives 'A' + 11 - 10, which is 'B'.
constexpr char HexDigit(int value, HexLetters letters = HexLetters::kUpper) {
  return char(value < 10 ? '0' + value : int(letters) + value - 10);
}

// Always two digits, the high one first.
template <class Char>
void AppendHexByte(std::basic_string<Char>& text, uint8_t byte, HexLetters letters = HexLetters::kUpper) {
  text += {Char(HexDigit(byte >> 4, letters)), Char(HexDigit(byte & 15, letters))};
}
