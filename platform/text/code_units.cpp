#include "platform/text/code_units.h"

#include <algorithm>
#include <bit>

namespace platform {

char32_t TakeCharacter(std::u16string_view& text) {
  const bool is_pair = IsSurrogatePair(text, 0);
  const char32_t character = is_pair ? 0x10000 + ((text[0] - 0xD800) << 10) + (text[1] - 0xDC00) : text[0];
  text.remove_prefix(is_pair ? 2 : 1);
  return character;
}

std::optional<char32_t> TakeCharacter(std::string_view& text) {
  constexpr char32_t kFirstOfLength[] = {0, 0, 0x80, 0x800, 0x10000};
  const uint8_t lead = uint8_t(text[0]);
  text.remove_prefix(1);
  const size_t length = size_t(std::countl_one(lead));
  if (length == 0) return lead;
  if (length == 1 || length > 4) return std::nullopt;
  const std::string_view rest = text.substr(0, length - 1);
  if (rest.size() < length - 1 || !std::ranges::all_of(rest, IsContinuationByte)) return std::nullopt;
  char32_t character = lead & (0x7F >> length);
  for (char byte : rest) character = character << 6 | (uint8_t(byte) & 0x3F);
  if (character < kFirstOfLength[length] || character > 0x10FFFF) return std::nullopt;
  text.remove_prefix(rest.size());
  return character;
}

void AppendCharacter(std::u16string& text, char32_t character) {
  if (character < 0x10000)
    text += char16_t(character);
  else
    text += {char16_t(0xD7C0 + (character >> 10)), char16_t(0xDC00 | (character & 0x3FF))};
}

void AppendCharacter(std::string& text, char32_t character) {
  const auto continuation = [&](int shift) { return char(0x80 | (character >> shift & 0x3F)); };
  if (character < 0x80)
    text += char(character);
  else if (character < 0x800)
    text += {char(0xC0 | character >> 6), continuation(0)};
  else if (character < 0x10000)
    text += {char(0xE0 | character >> 12), continuation(6), continuation(0)};
  else
    text += {char(0xF0 | character >> 18), continuation(12), continuation(6), continuation(0)};
}

}  // namespace platform
