#include "platform/picture_files.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <string_view>

namespace platform {

bool IsPictureFile(const std::string& path) {
  using namespace std::string_view_literals;
  constexpr char kAnyByte = '.';
  constexpr std::string_view kBeginnings[] = {"GIF87a",       "GIF89a",       "\x89PNG\r\n\x1A\n", "\xFF\xD8\xFF",
                                              "RIFF....WEBP", "....ftypavif", "BM....\0\0\0\0"sv};
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return false;
  char bytes[12];
  const std::string_view first(bytes, size_t(std::ifstream(path, std::ios::binary).read(bytes, sizeof bytes).gcount()));
  return std::ranges::any_of(kBeginnings, [&](std::string_view beginning) {
    return std::ranges::equal(beginning, first.substr(0, beginning.size()),
                              [](char wanted, char byte) { return wanted == kAnyByte || wanted == byte; });
  });
}

}  // namespace platform
