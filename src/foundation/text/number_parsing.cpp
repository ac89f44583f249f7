#include "foundation/text/number_parsing.h"

#include <algorithm>
#include <charconv>
#include <string>

#include "foundation/exceptions.h"
#include "foundation/text/char_classes.h"
#include "platform/text/ascii.h"

namespace {

// The number in plain digits with "." and without "+"; nothing when there is anything else in it.
std::optional<std::string> ToPlainDigits(std::u16string_view text, std::optional<char16_t> decimal_point) {
  if (text.empty()) return std::nullopt;
  std::string result;
  if (text[0] == u'-') result += '-';
  if (text[0] == u'-' || text[0] == u'+') text.remove_prefix(1);
  result += '0';  // a sign alone counts as 0
  for (char16_t unit : text) {
    if (int digit = DigitValue(unit); digit >= 0) {
      result += char('0' + digit);
    } else if (unit == decimal_point) {
      result += '.';
      decimal_point.reset();  // there is only one
    } else {
      return std::nullopt;
    }
  }
  return result;
}

template <class Number>
std::optional<Number> Parse(std::u16string_view text, std::optional<char16_t> decimal_point) {
  std::optional<std::string> digits = ToPlainDigits(text, decimal_point);
  if (!digits) return std::nullopt;
  Number value{};
  auto [end, error] = std::from_chars(digits->data(), digits->data() + digits->size(), value);
  return error == std::errc() ? std::optional(value) : std::nullopt;
}

template <class Number>
Number RequireInteger(std::optional<Number> value) {
  if (value) return *value;
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/WStringUtil/IntegerConvertion=the string could not be converted to an integer");
}

}  // namespace

std::optional<int32_t> ParseInteger(std::u16string_view text) { return Parse<int32_t>(text, std::nullopt); }

std::optional<double> ParseDouble(std::u16string_view text, char16_t decimal_point) {
  return Parse<double>(text, decimal_point);
}

int HexDigitValue(char16_t character) {
  if (platform::IsASCIIDigit(character)) return character - u'0';
  character |= u'a' - u'A';
  return character >= u'a' && character <= u'f' ? character - u'a' + 10 : -1;
}

std::optional<uint32_t> ParseHexInteger(std::u16string_view text) {
  uint64_t value = 0;
  for (auto unit = std::ranges::find_if_not(text, IsWhiteSpaceChar); unit != text.end() && !IsWhiteSpaceChar(*unit);
       ++unit) {
    const int digit = HexDigitValue(*unit);
    value = value << 4 | uint8_t(digit);
    if (digit < 0 || value > UINT32_MAX) return std::nullopt;
  }
  return uint32_t(value);
}

int32_t StringToLong(std::u16string_view text) { return RequireInteger(ParseInteger(text)); }
uint32_t HexStringToLong(std::u16string_view text) { return RequireInteger(ParseHexInteger(text)); }

double StringToDouble(std::u16string_view text, char16_t decimal_point) {
  if (auto value = ParseDouble(text, decimal_point)) return *value;
  NanoTrellis::ThrowOperationFailedText(
      "$$$/Err/WStringUtil/FloatConversion=the string could not be converted to a float");
}
