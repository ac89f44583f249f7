/*
 * Converts single values to text and back. Numbers and truth values are known by their look, while
 * strings and bytes get a mark in front, so that the narrow text 12 comes back as a text and not
 * as a number. Parsing tries a number first, then a truth value, and leaves the rest to
 * ParseStringValueText, which goes by the marks.
 */
#include "foundation/markup/value_text_form.h"

#include <charconv>
#include <limits>
#include <optional>

#include "foundation/byte_order.h"
#include "foundation/text/hex_digits.h"
#include "foundation/text/native_text.h"
#include "platform/text/text_cutting.h"

namespace {

// The marks begin with a parenthesis, so ParseValueText can't take a marked text for a number or a
// truth value.
constexpr std::string_view kUnicodeMark = "))KQ_WStr:";
constexpr std::string_view kNarrowMark = "))KQ_AStr:";
constexpr std::string_view kBytesMark = "))KQ_BBuf:";

std::string DoubleToText(double number) {
  constexpr int kDecimals = 6;
  // The largest double has 309 digits before the point: with sign, point and 6 decimals that makes
  // 317, just the size here. So the conversion can't run out of room, and its error code isn't
  // looked at.
  char text[std::numeric_limits<double>::max_exponent10 + kDecimals + 3];  // sign, first digit and point
  return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed, kDecimals).ptr};
}

std::string BytesToText(const ByteArray& bytes) {
  std::string text(kBytesMark);
  for (uint8_t byte : bytes.GetBytes()) AppendHexByte(text, byte);
  return text;
}

template <class Number>
std::optional<Number> ReadLeadingNumber(std::string_view text) {
  Number number;
  // Stops at the first character that doesn't fit: 12abc gives 12. No digits, or a number out of
  // range, gives nothing.
  if (std::from_chars(text.data(), text.data() + text.size(), number).ec != std::errc()) return {};
  return number;
}

}  // namespace

std::string ValueToNarrowText(const Value& value) {
  switch (value.GetType()) {
    case ValueType::kVoid:
      return "ERROR! Found a VOID type here during output!";
    case ValueType::kLong:
      return std::to_string(value.GetLong());
    case ValueType::kBool:
      return value.GetBool() ? "true" : "false";
    case ValueType::kDouble:
      return DoubleToText(value.GetDouble());
    case ValueType::kString:
      return std::string(kUnicodeMark) + value.GetString().UTF8();
    case ValueType::kStdString:
      return std::string(kNarrowMark) + value.GetStdString();
    case ValueType::kBytes:
      return BytesToText(value.GetByteArray());
    case ValueType::kList:
    case ValueType::kDictionary:
      break;
  }
  return {};
}

Value ParseValueText(std::string_view text) {
  if (text.find_first_of("-0123456789") == 0) {
    const bool has_point = text.find('.') != text.npos;
    if (const auto number = has_point ? ReadLeadingNumber<double>(text) : std::nullopt) return *number;
    // 3000000000 doesn't fit into 32 bits, so it falls through and comes back as a text, as does a
    // lone minus sign.
    if (const auto number = ReadLeadingNumber<int32_t>(text)) return *number;
  }
  if (text == "true" || text == "false") return text == "true";
  return ParseStringValueText(text);
}

Value ParseStringValueText(std::string_view text) {
  if (platform::TakePrefix(text, kBytesMark)) return HexTextToByteArray(text);
  if (platform::TakePrefix(text, kUnicodeMark)) return UnicodeStringFromNative(text);
  // The answer doesn't matter: a text without a mark is a narrow text too.
  platform::TakePrefix(text, kNarrowMark);
  if (text.size() != 5 || text[0] != '_') return std::string(text);
  const uint8_t code[] = {uint8_t(text[1]), uint8_t(text[2]), uint8_t(text[3]), uint8_t(text[4])};
  // "_TEXT" gives 0x54455854, the first letter in the highest byte.
  return int32_t(LoadBig<uint32_t>(code));
}

ByteArray HexTextToByteArray(std::string_view digits) {
  // Also keeps digits[i + 1] within the text below.
  if (digits.size() % 2 != 0) return {};
  std::vector<uint8_t> bytes;
  for (size_t i = 0; i < digits.size(); i += 2) bytes.push_back(HexPairToByte(digits[i], digits[i + 1]));
  return ByteArray(std::move(bytes));
}

uint8_t HexPairToByte(char high, char low) {
  const char pair[] = {high, low};
  uint8_t byte = 0;
  // Both characters must be used up: for 4G the conversion stops behind the 4, and the result is
  // 0.
  return std::from_chars(pair, std::end(pair), byte, 16).ptr == std::end(pair) ? byte : 0;
}
