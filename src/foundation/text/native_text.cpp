#include "foundation/text/native_text.h"

#include "foundation/exceptions.h"
#include "platform/text/code_units.h"

using NanoTrellis::UnicodeString;

namespace {

// The byte at `at` with the continuation bytes behind it.
size_t CharacterLength(std::string_view text, size_t at) {
  size_t end = at + 1;
  while (end < text.size() && end < at + 4 && platform::IsContinuationByte(text[end])) ++end;
  return end - at;
}

}  // namespace

std::u16string NativeToWString(std::string_view text) {
  try {
    return NanoTrellis::UTF8ToUTF16(text);
  } catch (const NanoTrellis::OperationFailedException&) {
    // Some bytes are wrong: go on one character at a time.
  }
  std::u16string result;
  for (size_t at = 0, length = 0; at < text.size(); at += length) {
    length = CharacterLength(text, at);
    try {
      result += NanoTrellis::UTF8ToUTF16(text.substr(at, length));
    } catch (const NanoTrellis::OperationFailedException&) {
      result += u'\uFFFD';
      length = 1;
    }
  }
  return result;
}

UnicodeString UnicodeStringFromNative(std::string_view text) { return UnicodeString(NativeToWString(text)); }

std::string_view TruncateNativeText(std::string_view text, size_t limit) {
  return platform::CutBetweenCharacters(text, limit);
}

UnicodeString TruncateToNativeBytes(const UnicodeString& text, size_t limit) {
  return text.GetUTF8Length() <= limit ? text : UnicodeString(TruncateNativeText(text.UTF8(), limit));
}
