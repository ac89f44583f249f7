// Where characters begin and end in UTF-8 and UTF-16.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

constexpr bool IsContinuationByte(char byte) { return (uint8_t(byte) & 0xC0) == 0x80; }
constexpr bool IsLeadingSurrogate(char32_t unit) { return unit >= 0xD800 && unit < 0xDC00; }
constexpr bool IsTrailingSurrogate(char32_t unit) { return unit >= 0xDC00 && unit < 0xE000; }

// Whether the units at `at` and behind it are one character.
constexpr bool IsSurrogatePair(std::u16string_view text, size_t at) {
  return at + 1 < text.size() && IsLeadingSurrogate(text[at]) && IsTrailingSurrogate(text[at + 1]);
}

// Takes a character off the front of `text`, which isn't empty. Half a pair counts as one.
constexpr char32_t TakeCharacter(std::u16string_view& text) {
  const bool is_pair = IsSurrogatePair(text, 0);
  const char32_t character = is_pair ? 0x10000 + ((text[0] - 0xD800) << 10) + (text[1] - 0xDC00) : text[0];
  text.remove_prefix(is_pair ? 2 : 1);
  return character;
}

inline void AppendCharacter(std::u16string& text, char32_t character) {
  if (character < 0x10000)
    text += char16_t(character);
  else
    text += {char16_t(0xD7C0 + (character >> 10)), char16_t(0xDC00 | (character & 0x3FF))};
}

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
