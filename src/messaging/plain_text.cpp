#include "messaging/plain_text.h"

#include <algorithm>
#include <charconv>
#include <limits>

namespace Tanager {

double ReadLeadingNumber(std::string_view text) {
  text.remove_prefix(std::min(text.find_first_not_of(" \t+"), text.size()));
  text = text.substr(0, text.find_first_not_of("0123456789.+-eE"));  // a folder named "info" is not infinite
  double number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

std::string FormatRounded(double number) {
  char digits[std::numeric_limits<double>::max_exponent10 + 3];
  return {digits, std::to_chars(digits, digits + sizeof digits, number, std::chars_format::fixed, 0).ptr};
}

std::string PadWithZeros(size_t number, size_t digits) {
  const std::string text = std::to_string(number);
  return std::string(digits - std::min(digits, text.size()), '0') + text;
}

std::vector<std::string> SplitTokens(std::string_view text) {
  std::vector<std::string> tokens;
  while (!text.empty()) {
    const std::string_view token = text.substr(0, text.find_first_of(" =;\"':"));
    if (!token.empty()) tokens.emplace_back(token);
    text.remove_prefix(std::max<size_t>(token.size(), 1));
  }
  return tokens;
}

}  // namespace Tanager
