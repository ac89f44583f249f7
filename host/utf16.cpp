#include "host/utf16.h"

#include <cstdint>

namespace {

constexpr char32_t kReplacement = 0xFFFD;

bool IsSurrogate(char32_t c) { return c >= 0xD800 && c <= 0xDFFF; }

// Takes one character off the front of `text`; of a damaged one, its first byte.
char32_t TakeCharacter(std::string_view& text) {
  const uint8_t lead = uint8_t(text[0]);
  const size_t length = lead < 0x80 ? 1 : lead >= 0xF0 ? 4 : lead >= 0xE0 ? 3 : 2;
  constexpr char32_t kSmallest[] = {0, 0, 0x80, 0x800, 0x10000};
  char32_t c = length == 1 ? lead : lead & (0x7F >> length);
  bool valid = length == 1 || (lead >= 0xC2 && lead <= 0xF4 && text.size() >= length);
  for (size_t i = 1; valid && i < length; ++i) {
    valid = (uint8_t(text[i]) & 0xC0) == 0x80;
    c = c << 6 | (uint8_t(text[i]) & 0x3F);
  }
  valid = valid && c >= kSmallest[length] && c <= 0x10FFFF && !IsSurrogate(c);
  text.remove_prefix(valid ? length : 1);
  return valid ? c : kReplacement;
}

void AppendUTF8(std::string& text, char32_t c) {
  if (c < 0x80) {
    text += char(c);
    return;
  }
  const int continuations = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  constexpr uint8_t kLead[] = {0, 0xC0, 0xE0, 0xF0};
  text += char(kLead[continuations] | c >> (6 * continuations));
  for (int i = continuations - 1; i >= 0; --i) text += char(0x80 | (c >> (6 * i) & 0x3F));
}

}  // namespace

std::u16string ToUTF16(std::string_view text) {
  std::u16string units;
  units.reserve(text.size());
  while (!text.empty()) {
    const char32_t c = TakeCharacter(text);
    if (c < 0x10000) {
      units += char16_t(c);
    } else {
      units += char16_t(0xD800 + ((c - 0x10000) >> 10));
      units += char16_t(0xDC00 + (c & 0x3FF));
    }
  }
  return units;
}

std::string ToUTF8(std::u16string_view units) {
  std::string text;
  for (size_t i = 0; i < units.size(); ++i) {
    char32_t c = units[i];
    const bool pair =
        c >= 0xD800 && c < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000;
    if (pair) c = 0x10000 + ((c - 0xD800) << 10) + (units[++i] - 0xDC00);
    AppendUTF8(text, IsSurrogate(c) ? kReplacement : c);
  }
  return text;
}
