#include "platform/text/encodings.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <memory>
#include <system_error>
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
iconv_t GetConverter(bool encoding, int code_page) {
  struct Kept {
    int code_page = 0;
    Converter converter;
  };
  thread_local Kept kept[2];
  Kept& last = kept[encoding];
  if (!last.converter || last.code_page != code_page) {
    std::string name = NameOf(code_page);
    const char* other = name.empty() ? "UTF-8" : name.c_str();
    // The C library itself knows this form. UTF-16 is in a file of its own, which a small container may lack.
    iconv_t converter = encoding ? iconv_open(other, "WCHAR_T") : iconv_open("WCHAR_T", other);
    if (converter == iconv_t(-1)) throw std::system_error(errno, std::generic_category(), other);
    last = {code_page, Converter(converter)};
  }
  return last.converter.get();
}

// Converts `text` and writes `replacement`, already in the target encoding, for each run of `unit` bytes that can't be.
std::string Convert(iconv_t converter, std::string_view text, size_t unit, std::string_view replacement, bool& lost) {
  std::string result;
  char buffer[1024];
  char* in = const_cast<char*>(text.data());  // iconv never writes to it
  size_t in_left = text.size();
  for (bool flushing = false;;) {
    char* out = buffer;
    size_t out_left = sizeof buffer;
    size_t status = iconv(converter, flushing ? nullptr : &in, &in_left, &out, &out_left);
    int error = status == size_t(-1) ? errno : 0;
    result.append(buffer, size_t(out - buffer));
    if (error == E2BIG) continue;
    if (error != 0) {
      lost = true;
      result += replacement;
      const size_t skipped = std::min(unit, in_left);
      in += skipped;
      in_left -= skipped;
    }
    if (flushing) return result;
    flushing = in_left == 0;
  }
}

}  // namespace

bool IsKnownCodePage(int code_page) { return code_page == kUTF8CodePage || !NameOf(code_page).empty(); }

std::string EncodeText(std::u16string_view text, int code_page, bool* lossy) {
  bool lost = false;
  std::wstring characters;
  while (!text.empty()) characters += wchar_t(TakeCharacter(text));
  const std::string_view bytes(reinterpret_cast<const char*>(characters.data()), characters.size() * sizeof(wchar_t));
  std::string result = Convert(GetConverter(true, code_page), bytes, sizeof(wchar_t), "?", lost);
  if (lossy) *lossy = lost;
  return result;
}

std::u16string DecodeText(std::string_view text, int code_page, bool* lossy) {
  bool lost = false;
  const std::string bytes = Convert(GetConverter(false, code_page), text, 1, std::string_view("?\0\0\0", 4), lost);
  std::u16string result;
  for (size_t i = 0; i < bytes.size(); i += sizeof(wchar_t)) {
    char32_t character;
    bytes.copy(reinterpret_cast<char*>(&character), sizeof character, i);
    const bool is_known = character <= 0x10FFFF;  // the C library takes longer UTF-8, too
    lost |= !is_known;
    AppendCharacter(result, is_known ? character : U'?');
  }
  if (lossy) *lossy = lost;
  return result;
}

}  // namespace platform
