#include "platform/text/encodings.h"

#include <iconv.h>

#include <cerrno>
#include <cstdint>
#include <memory>
#include <new>
#include <type_traits>

#include "platform/text/code_units.h"

namespace platform {
namespace {

struct CodePage {
  int number;
  const char* name;
};

// The Mac's code pages have no converters of their own but for two; the others hold the letters of their Windows kin.
constexpr CodePage kCodePages[] = {
    {874, "CP874"},       {932, "CP932"},    {936, "CP936"},          {949, "UHC"},      {950, "CP950"},
    {10000, "MACINTOSH"}, {10001, "CP932"},  {10002, "CP950"},        {10003, "UHC"},    {10004, "CP1256"},
    {10005, "CP1255"},    {10006, "CP1253"}, {10007, "MAC-CYRILLIC"}, {10025, "CP936"},  {10029, "MAC-CENTRALEUROPE"},
    {10081, "CP1254"},    {20127, "ASCII"},  {20866, "KOI8-R"},       {51932, "EUC-JP"}, {51949, "EUC-KR"},
    {54936, "GB18030"},
};

// Bytes from 0x80 to 0x9F; the others are as in Unicode. Codes without a character stand for the control codes.
constexpr uint16_t kWindowsLatin[] = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                      0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                      0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                      0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

std::string NameOf(int code_page) {
  if (code_page >= 1250 && code_page <= 1258) return "CP" + std::to_string(code_page);
  if (code_page >= 28591 && code_page <= 28605 && code_page != 28602)
    return "ISO-8859-" + std::to_string(code_page - 28590);
  for (const CodePage& known : kCodePages) {
    if (known.number == code_page) return known.name;
  }
  return {};
}

struct Closer {
  void operator()(void* converter) const { iconv_close(converter); }
};
using Converter = std::unique_ptr<std::remove_pointer_t<iconv_t>, Closer>;

// Opening a converter loads a library, and pages are converted in many small pieces: each thread keeps its last one.
// A small container lacks the library for anything but UTF-8 and ASCII, with which every code page begins.
iconv_t GetConverter(bool encoding, const std::string& code_page) {
  struct Kept {
    std::string code_page;
    Converter converter;
  };
  thread_local Kept kept[2];
  Kept& last = kept[encoding];
  if (last.code_page != code_page) {
    const auto open = [&](const char* name) {
      return encoding ? iconv_open(name, "UTF-8") : iconv_open("UTF-8", name);
    };
    iconv_t converter = open(code_page.c_str());
    if (converter == iconv_t(-1)) converter = open("ASCII");
    if (converter == iconv_t(-1)) throw std::bad_alloc();
    last = {code_page, Converter(converter)};
  }
  return last.converter.get();
}

// Between a code page and UTF-8. A character of UTF-8, or a byte of the code page, that has no code there becomes "?".
std::string Convert(std::string_view text, bool encoding, const std::string& code_page, bool& lost) {
  iconv_t converter = GetConverter(encoding, code_page);
  std::string result;
  char buffer[1024];
  for (bool flushing = false;;) {
    char* in = const_cast<char*>(text.data());  // iconv never writes to it
    char* out = buffer;
    size_t in_left = text.size(), out_left = sizeof buffer;
    const size_t status = iconv(converter, flushing ? nullptr : &in, &in_left, &out, &out_left);
    const int error = status == size_t(-1) ? errno : 0;
    result.append(buffer, size_t(out - buffer));
    text.remove_prefix(text.size() - in_left);
    if (error == E2BIG) continue;
    if (flushing) return result;
    if (error != 0) {
      lost = true;
      result += '?';
      // The C library has taken some characters before it calls them illegal.
      if (!text.empty()) encoding ? void(TakeCharacter(text)) : text.remove_prefix(1);
    }
    flushing = text.empty();
  }
}

}  // namespace

bool IsKnownCodePage(int code_page) { return code_page == kUTF8CodePage || !NameOf(code_page).empty(); }

std::string EncodeText(std::u16string_view text, int code_page, bool* lossy) {
  bool lost = false;
  std::string result;
  while (!text.empty()) {
    const char32_t character = TakeCharacter(text);
    lost |= IsSurrogate(character);
    AppendCharacter(result, IsSurrogate(character) ? U'?' : character);
  }
  const std::string name = NameOf(code_page);
  if (!name.empty()) result = Convert(result, true, name, lost);
  if (lossy) *lossy = lost;
  return result;
}

std::u16string DecodeText(std::string_view text, int code_page, bool* lossy) {
  bool lost = false;
  const std::string name = NameOf(code_page);
  std::string utf8;
  if (!name.empty()) text = utf8 = Convert(text, false, name, lost);
  std::u16string result;
  while (!text.empty()) {
    const std::optional<char32_t> character = TakeCharacter(text);
    lost |= !character;
    AppendCharacter(result, character.value_or(U'?'));
  }
  if (lossy) *lossy = lost;
  return result;
}

char16_t DecodeWindowsLatin(uint8_t byte) { return byte >= 0x80 && byte < 0xA0 ? kWindowsLatin[byte - 0x80] : byte; }

}  // namespace platform
