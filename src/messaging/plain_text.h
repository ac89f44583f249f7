#pragma once

#include <string>
#include <string_view>
#include <vector>

// The texts of messaging are bytes, zeros included. Nothing here depends on a locale.
namespace Tanager {

std::string ToLowerCopy(std::string_view text);  // A to Z only

inline bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// Answers what stands before the first `end`, or everything, and leaves what stands behind it in `text`.
std::string_view TakeUpTo(std::string_view& text, char end);

double ReadLeadingNumber(std::string_view text);  // 0 when the text doesn't begin with a decimal number
std::string FormatRounded(double number);         // without decimals
std::string PadWithZeros(size_t number, size_t digits);

// The pieces between blanks, "=", ";", ":" and quotes; none is empty.
std::vector<std::string> SplitTokens(std::string_view text);

}  // namespace Tanager
