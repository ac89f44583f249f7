/*
 * Makes texts out of keys, numbers and strings, and edits them. FromKey looks up the text in the
 * string dictionary, TextOf turns each parameter into a text of its own, and ReplaceParam puts it
 * in place. Nested keys go back through FromKey and are complete before they are inserted.
 */
#include "framework/core/zstring.h"

#include "foundation/text/native_text.h"
#include "foundation/text/text_editing.h"
#include "framework/core/string_dictionary.h"
#include "platform/locale.h"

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
  // Parameters fill ^0 to ^9 in ascending order, so a first one that itself holds "^1" gets the
  // second put into it.
  for (size_t i = 0; i < key.GetParamCount() && i < 10; ++i) text.ReplaceParam(int(i), TextOf(key.GetParam(i)));
  return text;
}

ZString ZString::FromInteger(int64_t number) { return FromNativeBytes(std::to_string(number)); }
ZString ZString::FromNativeBytes(std::string_view text) { return ZString(NativeToWString(text)); }

ZString ZString::FromStringPair(const SStringPair& pair) {
  // The wide text wins when the pair has one; otherwise the narrow one is converted.
  return pair.HasUnicode() ? ZString(pair.GetUnicodeString()) : FromNativeBytes(pair.GetNarrowString());
}

int ZString::Compare(const ZString& other) const { return platform::CompareTexts(text_.UTF8(), other.text_.UTF8()); }

bool ZString::RemoveExtension() {
  size_t length = GetLength();
  text_ = StripExtension(text_.UTF16());
  // A changed length is the sign that something was taken away.
  return GetLength() != length;
}

size_t ZString::ReplaceParam(int n, const ZString& text) {
  std::u16string result = text_.UTF16();
  size_t count = ReplaceCaretParam(result, n, text.ToStdWString());
  // The work is done on a copy, so without a match text_ isn't touched.
  if (count > 0) text_ = result;
  return count;
}
