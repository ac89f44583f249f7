#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

// Numbers that a user typed or that settings hold: a sign, then digits of any script, and nothing else. There is no
// value when the text is something else or the number doesn't fit.
std::optional<int32_t> ParseInteger(std::u16string_view text);
std::optional<double> ParseDouble(std::u16string_view text, char16_t decimal_point = u'.');

// The same, but a text that is no number throws an OperationFailedException.
int32_t StringToLong(std::u16string_view text);
double StringToDouble(std::u16string_view text, char16_t decimal_point = u'.');
