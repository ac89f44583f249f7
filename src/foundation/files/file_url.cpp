#include "foundation/files/file_url.h"

#include <string_view>

std::string PathToFileURL(const FilePath& path) {
  constexpr std::string_view kPlain = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-._~/";
  constexpr std::string_view kDigits = "0123456789ABCDEF";
  std::string url = "file://";
  for (char letter : path.GetEntryText()) {
    if (kPlain.find(letter) != kPlain.npos) {
      url += letter;
    } else {
      url += {'%', kDigits[uint8_t(letter) >> 4], kDigits[uint8_t(letter) & 15]};
    }
  }
  return url;
}
