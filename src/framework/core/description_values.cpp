/*
 * Reads typed options out of descriptions, whose values may come in several forms. Nearly all
 * getters follow one path: a void value gives the caller's default or an empty result, and any
 * other goes through a converter that fails on an unfit kind. Text passes through ValueAsText, so
 * that narrow and Unicode values are treated alike from there on.
 */
#include "framework/core/description_values.h"

#include "foundation/exceptions.h"

namespace {

constexpr size_t kCodeLength = 4;

std::string RequireText(const Value& value) {
  std::optional<std::string> text = ValueAsText(value);
  NanoTrellis::Require(text.has_value());
  return *std::move(text);
}

}  // namespace

std::optional<std::string> ValueAsText(const Value& value) {
  if (value.GetType() == ValueType::kStdString) return value.GetStdString();
  if (value.GetType() == ValueType::kString) return value.GetString().UTF8();
  return {};
}

uint32_t ValueToFourCharCode(const Value& value) {
  const std::optional<std::string> text = ValueAsText(value);
  // The length counts UTF-8 bytes, not letters. A text of another length goes on to GetLong, which
  // fails the assertion for it.
  if (!text || text->size() != kCodeLength) return uint32_t(value.GetLong());
  uint32_t code = 0;
  // The first letter ends up in the highest byte: "abcd" gives 0x61626364. The cast to uint8_t
  // keeps a byte above 127 from spreading its sign over the letters before it.
  for (char letter : *text) code = code << 8 | uint8_t(letter);
  return code;
}

ZString ValueToZString(const Value& value) {
  const std::string text = RequireText(value);
  return IsLocalisationKey(text) ? ZString::FromKey(text) : ZString::FromNativeBytes(text);
}

ZString TitleToZString(const Value& value) {
  if (value.GetType() == ValueType::kStdString) {
    const std::string& text = value.GetStdString();
    // Of narrow texts, "Open" with its 4 bytes is shown and "Close" with 5 gives an empty string.
    // Unicode texts skip this test.
    if (!IsLocalisationKey(text) && text.size() != kCodeLength) return {};
  }
  return ValueToZString(value);
}

ValueDictionary RectToDictionary(const GRect& rect) {
  return {{"x", rect.left}, {"y", rect.top}, {"w", rect.Width()}, {"h", rect.Height()}};
}

bool GetBooleanOption(const ValueDictionary& description, Atom key, bool absent) {
  const Value& value = description.Get(key);
  // Must come before GetBool, which fails an assertion on a void value.
  if (value.IsVoid()) return absent;
  return value.GetType() == ValueType::kLong ? value.GetLong() != 0 : value.GetBool();
}

MessageId GetAtomOrLong(const ValueDictionary& description, Atom key, MessageId absent) {
  const Value& value = description.Get(key);
  // A negative number wraps: -2 becomes the value of kAnyMessage, so a description can ask for
  // every message by number.
  if (value.GetType() == ValueType::kLong) return MessageId(uint32_t(value.GetLong()));
  const std::optional<std::string> name = ValueAsText(value);
  return name ? MessageFromString(*name) : absent;
}

int32_t GetIntProperty(const ValueDictionary& description, Atom key, int32_t absent) {
  return HasValue(description, key) ? int32_t(ValueToFourCharCode(description.Get(key))) : absent;
}

std::string GetStringPropertyOr(const ValueDictionary& description, Atom key, std::string_view absent) {
  return HasValue(description, key) ? RequireText(description.Get(key)) : std::string(absent);
}

Atom GetAtomPropertyOr(const ValueDictionary& description, Atom key, Atom absent) {
  return HasValue(description, key) ? Atom(RequireText(description.Get(key))) : absent;
}

ValueDictionary GetDictionaryProperty(const ValueDictionary& description, Atom key) {
  return HasValue(description, key) ? description.Get(key).GetDictionary() : ValueDictionary();
}

ZString GetZStringProperty(const ValueDictionary& description, Atom key) {
  return HasValue(description, key) ? ValueToZString(description.Get(key)) : ZString();
}

ZString GetTitle(const ValueDictionary& description) {
  for (Atom key : {"title", "text"}) {
    // The first key with a value decides, even if its title then comes out empty; "text" isn't
    // tried after that.
    if (HasValue(description, key)) return TitleToZString(description.Get(key));
  }
  return {};
}
