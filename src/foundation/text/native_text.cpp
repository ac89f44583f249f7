/*
 * Converts UTF-8 to UTF-16 one character at a time, and shortens texts without splitting a
 * character.
 */
#include "foundation/text/native_text.h"

#include "platform/text/code_units.h"

using NanoTrellis::UnicodeString;

std::u16string NativeToWString(std::string_view text) {
  std::u16string result;
  // UTF-8 never has fewer bytes than UTF-16 has units, so this is enough room.
  result.reserve(text.size());
  while (!text.empty()) platform::AppendCharacter(result, platform::TakeCharacter(text).value_or(U'\uFFFD'));
  return result;
}

UnicodeString UnicodeStringFromNative(std::string_view text) { return UnicodeString(NativeToWString(text)); }

std::string_view TruncateNativeText(std::string_view text, size_t limit) {
  return platform::CutBetweenCharacters(text, limit);
}

UnicodeString TruncateToNativeBytes(const UnicodeString& text, size_t limit) {
  // The limit counts UTF-8 bytes, not UTF-16 units.
  return text.GetUTF8Length() <= limit ? text : UnicodeString(TruncateNativeText(text.UTF8(), limit));
}
