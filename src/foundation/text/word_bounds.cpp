#include "foundation/text/word_bounds.h"

#include <algorithm>
#include <vector>

#include "foundation/text/code_pages.h"
#include "platform/text/encodings.h"

using namespace word_class;

namespace {

// Where each character begins, and at last the text's length.
std::vector<size_t> FindStarts(std::string_view text, LanguageID locale) {
  if (locale == kSystemLanguage) locale = GetSystemLanguage();
  std::vector<size_t> starts;
  for (size_t at = 0; at < text.size(); at += 1 + IsLeadByteForLocale(text[at], locale)) starts.push_back(at);
  starts.push_back(text.size());
  return starts;
}

char16_t Decode(std::string_view character, LanguageID locale) {
  return platform::DecodeText(character, CodePageOfLocale(locale)).c_str()[0];
}

uint16_t GetWritingClass(std::string_view bytes, LanguageID locale) {
  constexpr char16_t kLongVowel = 0x30FC;
  const char16_t character = Decode(bytes, locale);
  if (character == kLongVowel) return kLetter | kKatakana | kFullWidth | kDiacritic | kNonspacing;
  const uint16_t width = bytes.size() > 1 ? kFullWidth : kHalfWidth;
  const auto is_in = [&](char16_t first, char16_t last) { return first <= character && character <= last; };
  if (IsDigitChar(character)) return width;
  if (GetCharClass(character).IsLike(CharCategory::kNonspacingMark)) return kLetter | width | kNonspacing;
  if (!IsAlphaChar(character)) return width | kSymbol;
  if (is_in(0x3040, 0x309F)) return kLetter | width | kHiragana;
  if (is_in(0x30A0, 0x30FF) || is_in(0xFF66, 0xFF9F)) return kLetter | width | kKatakana;
  if (is_in(0x3005, 0x3007) || is_in(0x4E00, 0x9FFF) || is_in(0xF900, 0xFAFF)) return kLetter | width | kIdeograph;
  return kLetter | width;
}

}  // namespace

std::string_view NativeCharAt(std::string_view text, size_t offset, LanguageID locale) {
  if (offset >= text.size()) return {};
  const ByteKind kind = ByteKindAt(text, offset, locale);
  return text.substr(offset - (kind == ByteKind::kTrail), kind == ByteKind::kSingle ? 1 : 2);
}

size_t CharNumberAtByte(size_t offset, std::string_view text, LanguageID locale) {
  const std::vector<size_t> starts = FindStarts(text, locale);
  return 1 + size_t(std::ranges::lower_bound(starts, std::min(offset, text.size())) - starts.begin());
}

size_t ByteOffsetOfChar(size_t number, std::string_view text, LanguageID locale) {
  const std::vector<size_t> starts = FindStarts(text, locale);
  return starts[std::clamp<size_t>(number, 1, starts.size()) - 1];
}

bool IsSpaceClass(CharClass char_class) {
  return char_class.IsLike(CharCategory::kSpace) || char_class.category == CharCategory::kControl;
}

bool IsPunctClass(CharClass char_class) {
  return char_class.IsLike(CharCategory::kOtherPunctuation) || char_class.IsLike(CharCategory::kOtherSymbol);
}

bool IsWhiteSpaceAt(std::string_view text, size_t offset, LanguageID locale) {
  return IsSpaceClass(GetCharClass(Decode(NativeCharAt(text, offset, locale), locale)));
}

bool IsWordBreakAt(std::string_view text, size_t offset, LanguageID locale) {
  const CharClass char_class = GetCharClass(Decode(NativeCharAt(text, offset, locale), locale));
  return IsSpaceClass(char_class) || IsPunctClass(char_class);
}

void NormalizeWordClasses(std::span<uint16_t> classes, std::string_view text) {
  constexpr std::string_view kFullWidthStop = "\x81\x44";
  for (uint16_t& kind : classes) {
    const std::string_view bytes = text.substr(0, kind & kFullWidth ? 2 : 1);
    text.remove_prefix(bytes.size());
    const uint16_t plain_bits = kLetter | kHalfWidth | kFullWidth;
    kind &= ~(kNonspacing | kDiacritic);
    // A full stop joins what it stands between, as in names of files and numbers.
    if (bytes == "." || bytes == kFullWidthStop || (kind != 0 && (kind & ~plain_bits) == 0)) kind = kPlain;
  }
}

WordBounds FindWordBounds(std::string_view text, size_t offset, LanguageID locale, bool plain_words_only) {
  if (text.empty()) return {};
  const std::vector<size_t> starts = FindStarts(text, locale);
  std::vector<uint16_t> classes(starts.size() - 1);
  for (size_t i = 0; i < classes.size(); ++i)
    classes[i] = GetWritingClass(text.substr(starts[i], starts[i + 1] - starts[i]), locale);
  NormalizeWordClasses(classes, text);

  size_t first = std::min(CharNumberAtByte(offset, text, locale), classes.size()) - 1, end = first + 1;
  const uint16_t kind = classes[first];
  if (!plain_words_only || kind == kPlain) {
    while (first > 0 && classes[first - 1] == kind) --first;
    while (end < classes.size() && classes[end] == kind) ++end;
  }
  return {starts[first], starts[end]};
}
