// Characters in UTF-8 and UTF-16: where they begin and end, and what they are.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

constexpr bool IsContinuationByte(char byte) { return (uint8_t(byte) & 0xC0) == 0x80; }
constexpr bool IsLeadingSurrogate(char32_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool IsTrailingSurrogate(char32_t unit) { return unit >= 0xDC00 && unit < 0xE000; }
constexpr bool IsSurrogate(char32_t unit) { return IsLeadingSurrogate(unit) || IsTrailingSurrogate(unit); }

// Whether the units at `at` and behind it are one character.
constexpr bool IsSurrogatePair(std::u16string_view text, size_t at) {
  return at + 1 < text.size() && IsLeadingSurrogate(text[at]) && IsTrailingSurrogate(text[at + 1]);
}

// Neither HTML nor XML may hold control characters other than tabs and line ends.
constexpr bool IsForbiddenInMarkup(char32_t character) {
  return character == 0xFFFE || character == 0xFFFF ||
         (character < ' ' && character != '\t' && character != '\n' && character != '\r');
}

// Takes a character off the front of `text`, which isn't empty. Half a surrogate pair counts as one, also in UTF-8,
// where older files have it. A byte that can't stand there in UTF-8 is taken alone and answers nothing.
char32_t TakeCharacter(std::u16string_view& text);
std::optional<char32_t> TakeCharacter(std::string_view& text);

void AppendCharacter(std::u16string& text, char32_t character);
void AppendCharacter(std::string& text, char32_t character);

// The whole characters that fit into `limit` units.
constexpr std::string_view CutBetweenCharacters(std::string_view text, size_t limit) {
  if (text.size() <= limit) return text;
  while (limit > 0 && IsContinuationByte(text[limit])) --limit;
  return text.substr(0, limit);
}

constexpr std::u16string_view CutBetweenCharacters(std::u16string_view text, size_t limit) {
  if (text.size() <= limit) return text;
  return text.substr(0, limit > 0 && IsTrailingSurrogate(text[limit]) ? limit - 1 : limit);
}

}  // namespace platform
