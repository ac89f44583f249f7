#include "foundation/files/file_url.h"

#include <string_view>

#include "foundation/text/hex_digits.h"

std::string PathToFileURL(const FilePath& path) {
  constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~/";
  std::string url = "file://";
  for (char letter : path.GetEntryText()) {
    if (kPlain.find(letter) != kPlain.npos) {
      url += letter;
    } else {
      url += '%';
      AppendHexByte(url, uint8_t(letter));
    }
  }
  return url;
}
