#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/text/ascii.h"
#include "platform/text/text_cutting.h"

// The texts of messaging are bytes, zeros included. Nothing here depends on a locale.
namespace Tanager {

using platform::Contains;
using platform::TakeUpTo;
using platform::ToLowerASCII;

double ReadLeadingNumber(std::string_view text);  // 0 when the text doesn't begin with a decimal number
std::string FormatRounded(double number);         // without decimals
std::string PadWithZeros(size_t number, size_t digits);

// The pieces between blanks, "=", ";", ":" and quotes; none is empty.
std::vector<std::string> SplitTokens(std::string_view text);

}  // namespace Tanager
