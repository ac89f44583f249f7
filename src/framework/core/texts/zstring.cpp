/*
 * Makes display texts out of keys, numbers and strings, then edits them or copies them into fixed
 * buffers. Key texts come from the shared dictionary, and ReplaceParam puts the parameters in one
 * at a time. A nested key leads from TextOf back into FromKey, so it is complete before it goes
 * into the outer text. The buffer copies shorten the text to leave room for the terminator or the
 * length byte.
 */
#include "framework/core/texts/zstring.h"

#include <algorithm>

#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/texts/string_dictionary.h"
#include "platform/locale.h"
#include "platform/text/code_units.h"

using NanoTrellis::StringKey;
using NanoTrellis::StringKeyParam;

namespace {

ZString TextOf(const StringKeyParam& param) {
  switch (param.GetKind()) {
    case StringKeyParam::Kind::kNestedKey:
      return ZString::FromKey(param.GetNestedKey());
    case StringKeyParam::Kind::kText:
      return ZString::FromNativeBytes(param.GetText().UTF8());
    case StringKeyParam::Kind::kNumber:
      return ZString::FromInteger(param.GetNumber());
  }
  return {};
}

}  // namespace

ZString ZString::FromKey(std::string_view key_text) { return ZString(GetStringDictionary().Lookup(key_text)); }

ZString ZString::FromKey(const StringKey& key) {
  // Without a key text the first parameter alone is the text.
  if (!key.HasKeyText()) return TextOf(key.GetParam(0));
  ZString text = FromKey(key.GetKeyText());
  // These parameters count from ^0, and a place has one digit, so those after the tenth are
  // ignored.
  for (size_t i = 0; i < key.GetParamCount() && i < 10; ++i) text.ReplaceParam(int(i), TextOf(key.GetParam(i)));
  return text;
}

ZString ZString::FromKey(std::string_view key_text, std::initializer_list<ZString> params) {
  ZString text = FromKey(key_text);
  // Counts from ^1, unlike the overload above: "^1 bytes" with the text 12 gives "12 bytes".
  for (int n = 1; const ZString& param : params) text.ReplaceParam(n++, param);
  return text;
}

ZString ZString::FromInteger(int64_t number) { return FromNativeBytes(std::to_string(number)); }
ZString ZString::FromNativeBytes(std::string_view text) { return ZString(NativeToWString(text)); }

ZString ZString::FromStringPair(const SStringPair& pair) {
  // The wide text wins when the pair has one.
  return pair.HasUnicode() ? ZString(pair.GetUnicodeString()) : FromNativeBytes(pair.GetNarrowString());
}

int ZString::Compare(const ZString& other) const { return platform::CompareTexts(text_.UTF8(), other.text_.UTF8()); }

bool ZString::RemoveExtension() {
  size_t length = GetLength();
  text_ = StripExtension(text_.UTF16());
  // Whatever was taken away shortens the text, so a changed length tells that there was an
  // extension.
  return GetLength() != length;
}

size_t ZString::ReplaceParam(int n, const ZString& text) {
  std::u16string result = text_.UTF16();
  size_t count = ReplaceCaretParam(result, n, text.ToStdWString());
  // Without a match text_ isn't assigned again and keeps its present text.
  if (count > 0) text_ = result;
  return count;
}

// Replaces in a temporary copy and keeps only the count, so this text stays as it is.
size_t ZString::CountParam(int n) const { return ZString(*this).ReplaceParam(n, {}); }

void ZString::RemoveEllipsis() {
  // The dots are looked up too, so a translation decides what the second test below takes away.
  const ZString dots = FromKey("$$$/Ellipsis=...");
  std::u16string_view text = ToStdWString();
  if (text.ends_with(u'\u2026')) text.remove_suffix(1);
  if (text.ends_with(dots.ToStdWString())) text.remove_suffix(dots.GetLength());
  text_ = text;
}

void ZString::CopyToUnicodeBuffer(std::span<char16_t> buffer) const {
  // On an empty buffer size() - 1 would wrap round to a huge length.
  if (buffer.empty()) return;
  const std::u16string_view text = platform::CutBetweenCharacters(ToStdWString(), buffer.size() - 1);
  *std::copy(text.begin(), text.end(), buffer.begin()) = 0;
}

void ZString::CopyToCString(std::span<char> buffer) const {
  if (buffer.empty()) return;
  *std::ranges::copy(TruncateNativeText(ToNativeString(), buffer.size() - 1), buffer.begin()).out = 0;
}

void ZString::CopyToPascalString(std::span<uint8_t> buffer) const {
  if (buffer.empty()) return;
  // The length byte holds at most 255: a buffer of 32 bytes takes 31 bytes of text, and one of 300
  // takes 255.
  const std::string_view text = TruncateNativeText(ToNativeString(), std::min<size_t>(buffer.size() - 1, UINT8_MAX));
  buffer[0] = uint8_t(text.size());
  std::ranges::copy(text, buffer.begin() + 1);
}
