#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// Numbers that a user typed or that settings hold: a sign, then digits of any script, and nothing else. There is no
// value when the text is something else or the number doesn't fit.
std::optional<int32_t> ParseInteger(std::u16string_view text);
std::optional<double> ParseDouble(std::u16string_view text, char16_t decimal_point = u'.');

// Hexadecimal digits after any white space, up to the next one or the end; none at all are 0.
std::optional<uint32_t> ParseHexInteger(std::u16string_view text);
int HexDigitValue(char16_t character);  // -1 for what is no such digit

// The same, but a text that is no number throws an OperationFailedException.
int32_t StringToLong(std::u16string_view text);
double StringToDouble(std::u16string_view text, char16_t decimal_point = u'.');
uint32_t HexStringToLong(std::u16string_view text);
