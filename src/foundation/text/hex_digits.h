#pragma once

#include <cstdint>
#include <string>

enum class HexLetters : char { kUpper = 'A', kLower = 'a' };

// Always two digits, the high one first.
template <class Char>
void AppendHexByte(std::basic_string<Char>& text, uint8_t byte, HexLetters letters = HexLetters::kUpper) {
  for (const int digit : {byte >> 4, byte & 15}) text += Char(digit < 10 ? '0' + digit : int(letters) + digit - 10);
}
