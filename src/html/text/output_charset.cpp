#include "html/text/output_charset.h"

#include <algorithm>
#include <charconv>

#include "foundation/text/hex_digits.h"
#include "foundation/text/native_text.h"
#include "platform/text/code_units.h"
#include "platform/text/encodings.h"

namespace {

struct KnownCharset {
  int setting;
  int code_page;
  const char16_t* label;
};

// Browsers know the Mac's encodings for these scripts by no name, so their Windows kin stand in.
constexpr KnownCharset kCharsets[] = {
    {1, 28591, u"iso-8859-1"},
    {2, 10000, u"x-mac-roman"},
    {874, 874, u"windows-874"},
    {932, 932, u"shift_jis"},
    {936, 936, u"gb2312"},
    {949, 949, u"euc-kr"},
    {950, 950, u"big5"},
    {10000, 10000, u"x-mac-roman"},
    {10001, 932, u"shift_jis"},
    {10002, 950, u"big5"},
    {10003, 949, u"euc-kr"},
    {10004, 1256, u"windows-1256"},
    {10005, 1255, u"windows-1255"},
    {10006, 1253, u"windows-1253"},
    {10007, 1251, u"windows-1251"},
    {10025, 936, u"gb2312"},
    {10029, 1250, u"windows-1250"},
    {10081, 1254, u"windows-1254"},
    {20127, 20127, u"us-ascii"},
    {20866, 20866, u"koi8-r"},
    {51932, 51932, u"euc-jp"},
    {51949, 51949, u"euc-kr"},
    {54936, 54936, u"gb18030"},
};

constexpr OfferedCharset kOfferedCharsets[] = {
    {platform::kUTF8CodePage, "Unicode (UTF-8)"},
    {28591, "Western (ISO-8859-1)"},
    {28605, "Western (ISO-8859-15)"},
    {1252, "Western (Windows-1252)"},
    {10000, "Western (Mac OS Roman)"},
    {20127, "Western (US-ASCII)"},
    {28596, "Arabic (ISO-8859-6)"},
    {1256, "Arabic (Windows-1256)"},
    {28594, "Baltic (ISO-8859-4)"},
    {28603, "Baltic (ISO-8859-13)"},
    {1257, "Baltic (Windows-1257)"},
    {28592, "Central European (ISO-8859-2)"},
    {1250, "Central European (Windows-1250)"},
    {936, "Chinese Simplified (GB2312)"},
    {54936, "Chinese Simplified (GB18030)"},
    {950, "Chinese Traditional (Big5)"},
    {28595, "Cyrillic (ISO-8859-5)"},
    {20866, "Cyrillic (KOI8-R)"},
    {1251, "Cyrillic (Windows-1251)"},
    {28597, "Greek (ISO-8859-7)"},
    {1253, "Greek (Windows-1253)"},
    {28598, "Hebrew (ISO-8859-8 Visual)"},
    {1255, "Hebrew (Windows-1255)"},
    {51932, "Japanese (EUC-JP)"},
    {932, "Japanese (Shift JIS)"},
    {51949, "Korean (EUC-KR)"},
    {949, "Korean (Windows-949)"},
    {28593, "South European (ISO-8859-3)"},
    {874, "Thai (Windows-874)"},
    {28599, "Turkish (ISO-8859-9)"},
    {1254, "Turkish (Windows-1254)"},
    {1258, "Vietnamese (Windows-1258)"},
};

// `character` is one unit, or two that belong together.
std::string WriteAsNumber(std::u16string_view character, TextPlace place) {
  std::string text;
  if (place == TextPlace::kScript) {
    for (char16_t unit : character) {
      text += "\\u";
      AppendHexByte(text, uint8_t(unit >> 8), HexLetters::kLower);
      AppendHexByte(text, uint8_t(unit), HexLetters::kLower);
    }
    return text;
  }
  const uint32_t code = platform::TakeCharacter(character);
  if (place == TextPlace::kMarkup) return "&#" + std::to_string(code) + ';';
  char digits[8];
  return '\\' + std::string(digits, std::to_chars(digits, std::end(digits), code, 16).ptr) + ' ';
}

}  // namespace

bool OutputCharset::IsUnicode() const { return code_page == platform::kUTF8CodePage; }

std::string OutputCharset::Encode(std::u16string_view text, TextPlace place) const {
  std::u16string allowed(text);
  std::ranges::replace_if(allowed, platform::IsForbiddenInMarkup, u'?');
  // What doesn't come back is another character to browsers: the yen sign would be a backslash in a Japanese encoding.
  const auto encode = [&](std::u16string_view part, bool& is_lacking) {
    const std::string bytes = platform::EncodeText(part, code_page, &is_lacking);
    is_lacking = is_lacking || platform::DecodeText(bytes, code_page) != part;
    return bytes;
  };
  bool lacks_any = false;
  const std::string bytes = encode(allowed, lacks_any);
  if (!lacks_any) return bytes;

  std::string result;
  for (size_t at = 0, size = 0; at < allowed.size(); at += size) {
    size = platform::IsSurrogatePair(allowed, at) ? 2 : 1;
    const std::u16string_view character = std::u16string_view(allowed).substr(at, size);
    const bool is_half = size == 1 && platform::IsSurrogate(character[0]);
    const std::string encoded = encode(character, lacks_any);
    result += lacks_any && !is_half ? WriteAsNumber(character, place) : encoded;
  }
  return result;
}

OutputCharset GetOutputCharset(const TreeWriterSettings& settings) {
  // Without an encoding an older choice may hold, whose 1 and 2 are those of the table.
  const bool has_choice = settings.encoding == 0 && (settings.writer_word == 1 || settings.writer_word == 2);
  const int encoding = has_choice ? settings.writer_word : settings.encoding;
  auto known = std::ranges::find(kCharsets, encoding, &KnownCharset::setting);
  if (known != std::end(kCharsets)) return {known->code_page, known->label};
  if (encoding >= 1250 && encoding <= 1258) return {encoding, NativeToWString("windows-" + std::to_string(encoding))};
  if ((encoding >= 28591 && encoding <= 28599) || encoding == 28603 || encoding == 28605)
    return {encoding, NativeToWString("iso-8859-" + std::to_string(encoding - 28590))};
  return {platform::kUTF8CodePage, u"utf-8"};
}

std::span<const OfferedCharset> GetOfferedCharsets() { return kOfferedCharsets; }
