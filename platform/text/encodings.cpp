#include "platform/text/encodings.h"

#include <iconv.h>

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <memory>
#include <system_error>
#include <type_traits>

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
    iconv_t converter = encoding ? iconv_open(other, "UTF-16LE") : iconv_open("UTF-16LE", other);
    if (converter == iconv_t(-1)) throw std::system_error(errno, std::generic_category(), other);
    last = {code_page, Converter(converter)};
  }
  return last.converter.get();
}

bool StartsWithPair(const char* utf16, size_t size) {
  return size >= 4 && (uint8_t(utf16[1]) & 0xFC) == 0xD8 && (uint8_t(utf16[3]) & 0xFC) == 0xDC;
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
      size_t skipped = unit == 2 && StartsWithPair(in, in_left) ? 4 : std::min(unit, in_left);
      in += skipped;
      in_left -= skipped;
    }
    if (flushing) return result;
    flushing = in_left == 0;
  }
}

std::string_view Bytes(std::u16string_view text) {
  return {reinterpret_cast<const char*>(text.data()), text.size() * 2};
}

}  // namespace

bool IsKnownCodePage(int code_page) { return code_page == kUTF8CodePage || !NameOf(code_page).empty(); }

std::string EncodeText(std::u16string_view text, int code_page, bool* lossy) {
  bool lost = false;
  std::string result = Convert(GetConverter(true, code_page), Bytes(text), 2, "?", lost);
  if (lossy) *lossy = lost;
  return result;
}

std::u16string DecodeText(std::string_view text, int code_page, bool* lossy) {
  bool lost = false;
  std::string bytes = Convert(GetConverter(false, code_page), text, 1, std::string_view("?\0", 2), lost);
  if (lossy) *lossy = lost;
  std::u16string result(bytes.size() / 2, u'\0');
  bytes.copy(reinterpret_cast<char*>(result.data()), result.size() * 2);
  return result;
}

}  // namespace platform
