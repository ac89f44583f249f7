/*
 * Finds the code page that suits a text, encodes text in it, and handles the resulting bytes
 * without splitting double-byte characters. A guess runs from GuessTextScript through
 * CodePageOfChar, once for each character beyond ASCII; StNativeText then encodes with the result
 * and turns to UTF-8 if that loses something. The functions that take a locale look up its code
 * page first and pass it to helpers that know only numbers. GetByteKind is the base of everything
 * that cuts or classifies bytes.
 */
#include "foundation/text/code_pages.h"

#include <algorithm>
#include <cstdint>
#include <span>

#include "foundation/text/char_classes.h"
#include "foundation/text/native_text.h"
#include "platform/text/encodings.h"

namespace {

constexpr int kJapaneseCodePage = 932, kSimplifiedCodePage = 936, kKoreanCodePage = 949, kTraditionalCodePage = 950;
constexpr int kRomanCodePage = 1252;

struct Range {
  char16_t first;
  char16_t last;
};

constexpr Range kRomanRanges[] = {{0x0080, 0x00FF}, {0x0300, 0x036F}, {0x02D8, 0x02DD}};
constexpr std::u16string_view kRomanCharacters =
    u"\u0131\u0152\u0153\u0160\u0161\u0178\u0192\u02C6\u02C7\u0394\u03C0\u2013\u2014\u2018\u2019\u201A\u201C\u201D"
    u"\u201E\u2020\u2021\u2022\u2026\u2030\u2039\u203A\u2044\u20AC\u2122\u2126\u2202\u2206\u220F\u2211\u2212\u221A"
    u"\u221E\u222B\u2248\u2260\u2264\u2265\u25CA\uF8FF\uFB01\uFB02";
constexpr Range kSharedAsianRanges[] = {{0x3000, 0x303F}, {0x3100, 0x312F}, {0x3200, 0x33FF}, {0x4E00, 0x9FFF},
                                        {0xF900, 0xFAFF}, {0xFE30, 0xFE6F}, {0xFF01, 0xFFEF}};
constexpr Range kHangulRanges[] = {{0x1100, 0x11FF}, {0x3130, 0x318F}, {0xAC00, 0xD7A3}};
constexpr Range kKanaRanges[] = {{0x3040, 0x30FF}};

bool IsIn(std::span<const Range> ranges, char16_t character) {
  return std::ranges::any_of(ranges, [&](Range range) { return range.first <= character && character <= range.last; });
}

bool IsDoubleByte(int code_page) {
  return code_page == kJapaneseCodePage || code_page == kSimplifiedCodePage || code_page == kKoreanCodePage ||
         code_page == kTraditionalCodePage;
}

// The order of the tests decides. The degree sign lies in the first Roman range, so it has to be
// caught before that. Ideographs and wide forms belong to several Asian pages, so the system's
// page wins where it has a script of its own: U+4E00 gives 949 on a 949 system, 1251 on a 1251
// system, but 932 on a 1252 system.
int CodePageOfChar(char16_t character, int system) {
  if (character == u'\u00B0') return system;  // all of them have the degree sign
  if (IsIn(kRomanRanges, character) || kRomanCharacters.find(character) != kRomanCharacters.npos) return kRomanCodePage;
  if (IsIn(kSharedAsianRanges, character)) {
    const bool has_own_script = IsDoubleByte(system) || (system >= 1250 && system <= 1257 && system != kRomanCodePage);
    return has_own_script ? system : kJapaneseCodePage;
  }
  if (IsIn(kHangulRanges, character)) return kKoreanCodePage;
  return IsIn(kKanaRanges, character) ? kJapaneseCodePage : system;
}

bool IsLeadByte(uint8_t byte, int code_page) {
  if (code_page == kJapaneseCodePage) return (byte >= 0x81 && byte <= 0x9F) || (byte >= 0xE0 && byte <= 0xFC);
  return IsDoubleByte(code_page) && byte >= 0x81 && byte <= 0xFE;
}

// A trail byte may look like any other, so the text is walked from its start.
ByteKind GetByteKind(std::string_view text, size_t index, int code_page) {
  // An index at or behind the end is no trail byte, so Truncate leaves a text that already fits as
  // it is.
  if (index >= text.size()) return ByteKind::kSingle;
  ByteKind kind = ByteKind::kSingle;
  // The byte after a lead is a trail whatever its value. In code page 932 the bytes 82 82 41 are
  // lead, trail and single, though the second 82 alone would pass for a lead.
  for (char byte : text.substr(0, index + 1))
    kind = kind == ByteKind::kLead                ? ByteKind::kTrail
           : IsLeadByte(uint8_t(byte), code_page) ? ByteKind::kLead
                                                  : ByteKind::kSingle;
  return kind;
}

// If the first byte left out is a trail, its lead would stay behind alone, so the cut moves back
// by one. A limit of 0 can't go below 0, since the byte at index 0 is never a trail.
std::string_view Truncate(std::string_view text, size_t limit, int code_page) {
  return text.substr(0, limit - (GetByteKind(text, limit, code_page) == ByteKind::kTrail));
}

// Goes through UTF-16 and back. The byte comes back unchanged when it is no character by itself,
// or when the changed letter is missing from the code page or takes more than one byte there.
char ChangeCase(char byte, LanguageID locale, char16_t (*change)(char16_t)) {
  const int code_page = CodePageOfLocale(locale);
  bool lossy = false;
  const std::u16string character = platform::DecodeText({&byte, 1}, code_page, &lossy);
  if (lossy || character.size() != 1) return byte;
  const std::string changed = platform::EncodeText(std::u16string(1, change(character[0])), code_page, &lossy);
  return lossy || changed.size() != 1 ? byte : changed[0];
}

}  // namespace

int DefaultCodePage(int code_page) {
  return code_page == -1 || code_page == -2 ? CodePageOfLocale(kSystemLanguage) : code_page;
}

int CodePageOfChar(char16_t character) { return CodePageOfChar(character, DefaultCodePage()); }

// Weighs the system's page against the first different page that is met. Characters of any third
// page count for neither side, and a tie goes to the system. On a 1252 system two kana and one
// accented Latin letter give 1 + 1 - 1 = 1, hence 932.
int GuessTextScript(std::u16string_view text) {
  const int system = DefaultCodePage();
  int other = system;  // the first one that is met
  int64_t lead_of_other = 0;
  for (char16_t unit : text) {
    if (unit < 0x80) continue;
    const int code_page = CodePageOfChar(unit, system);
    if (other == system) other = code_page;
    lead_of_other += code_page == system ? -1 : code_page == other;
  }
  return lead_of_other > 0 ? other : system;
}

StNativeText::StNativeText(std::u16string_view text, std::optional<int> code_page)
    : text_(text), code_page_(code_page ? DefaultCodePage(*code_page) : GuessTextScript(text)) {
  // -1 and -2 are resolved by now. Any other negative number leaves the encoded text empty.
  if (code_page_ < 0) return;
  encoded_ = platform::EncodeText(text, code_page_, &is_utf8_);
  // The flag already holds whether encoding lost something, so it is only added to here.
  // GetCodePage still returns the chosen number when the text has become UTF-8.
  is_utf8_ |= code_page_ == platform::kUTF8CodePage || !platform::IsKnownCodePage(code_page_);
  if (is_utf8_) encoded_ = WStringToNativeString(text);
}

// The cut has to follow the encoding that was really used. If byte 255 of a double-byte text is a
// trail, 254 bytes are kept and the length byte says 254.
std::string StNativeText::GetCountedText() const {
  const std::string_view fitting =
      is_utf8_ ? TruncateNativeText(encoded_, UINT8_MAX) : Truncate(encoded_, UINT8_MAX, code_page_);
  return char(fitting.size()) + std::string(fitting);
}

bool IsMultiByteLocale(LanguageID locale) { return IsDoubleByte(CodePageOfLocale(locale)); }
bool IsLeadByteForLocale(char byte, LanguageID locale) { return IsLeadByte(uint8_t(byte), CodePageOfLocale(locale)); }

ByteKind ByteKindAt(std::string_view text, size_t index, LanguageID locale) {
  return GetByteKind(text, index, CodePageOfLocale(locale));
}

std::string_view TruncateNativeText(std::string_view text, size_t limit, LanguageID locale) {
  return Truncate(text, limit, CodePageOfLocale(locale));
}

char ToUpperByte(char byte, LanguageID locale) { return ChangeCase(byte, locale, ToUpperChar); }
char ToLowerByte(char byte, LanguageID locale) { return ChangeCase(byte, locale, ToLowerChar); }
