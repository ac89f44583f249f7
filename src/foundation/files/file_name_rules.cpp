#include "foundation/files/file_name_rules.h"

#include <algorithm>
#include <cstdint>

#include "foundation/text/native_text.h"

namespace {

constexpr size_t kMaxShortNameLength = 31;

std::string Cut(std::string_view name, size_t limit, size_t reserve) {
  return std::string(TruncateNativeText(name, limit - std::min(limit, reserve)));
}

// Replaces each character of `from` by the one at its place in `to`.
std::string Replace(std::string name, std::string_view from, std::string_view to) {
  for (char& letter : name) {
    size_t place = from.find(letter);
    if (place != from.npos) letter = to[place];
  }
  return name;
}

}  // namespace

std::string SanitizeName(std::string_view name, size_t reserve) {
  std::string result = Replace(Cut(name, kMaxNameLength - 1, reserve), "/\\<>:\"|*?", "__()-'_--");
  std::ranges::replace_if(
      result, [](char letter) { return uint8_t(letter) < ' '; }, '_');
  return result;
}

std::string SanitizeWebName(std::string_view name, size_t reserve) {
  return Replace(Cut(name, kMaxNameLength - 1, reserve), "/ \"|<>*?", "_-'_()--");
}

std::string SanitizeShortName(std::string_view name, size_t reserve) {
  std::string result = Cut(name, kMaxShortNameLength, reserve);
  if (result.starts_with('.') || result.starts_with('-')) result[0] = '_';
  return Replace(result, ":", "-");
}
