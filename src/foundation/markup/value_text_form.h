#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/values/value.h"

// One value as a UTF-8 text, and back: -7, true, 2.500000, or a text or bytes behind a mark that tells their kind.

// Lists and dictionaries give the empty text; a number loses its unit.
std::string ValueToNarrowText(const Value& value);

// A text that begins like a number is that number, whatever follows: a double when it has a full stop anywhere.
Value ParseValueText(std::string_view text);

// What is no number and no truth value: bytes, a Unicode text, a four-character code ("_TEXT"), else a narrow text.
Value ParseStringValueText(std::string_view text);

// An odd number of digits gives no bytes, and a pair with another character the byte 0.
ByteArray HexTextToByteArray(std::string_view digits);
uint8_t HexPairToByte(char high, char low);
