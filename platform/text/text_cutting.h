// Takes narrow texts apart without copying: the answers are views of the text that was given.
#pragma once

#include <algorithm>
#include <string_view>

#include "platform/text/ascii.h"

namespace platform {

constexpr bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// Answers what stands before the first `end`, or everything, and leaves what stands behind it in `text`.
constexpr std::string_view TakeUpTo(std::string_view& text, char end) {
  const std::string_view taken = text.substr(0, text.find(end));
  text.remove_prefix(std::min(taken.size() + 1, text.size()));
  return taken;
}

// Takes `prefix` off the front, and tells whether it stood there.
constexpr bool TakePrefix(std::string_view& text, std::string_view prefix) {
  if (!text.starts_with(prefix)) return false;
  text.remove_prefix(prefix.size());
  return true;
}

// Takes all of `characters` off the front, in whatever order they stand.
constexpr void SkipAny(std::string_view& text, std::string_view characters) {
  text.remove_prefix(std::min(text.find_first_not_of(characters), text.size()));
}

// A line of a text file without the blanks around it, and without the return of a DOS line end.
constexpr std::string_view TrimLine(std::string_view line) {
  constexpr std::string_view kBlanks = " \t\r";
  const size_t first = line.find_first_not_of(kBlanks);
  return first == line.npos ? std::string_view() : line.substr(first, line.find_last_not_of(kBlanks) - first + 1);
}

// A file's or document's name without its extension. "Version 1.0" and "St. Gallen" have none.
constexpr std::string_view CutExtension(std::string_view name) {
  const size_t dot = name.rfind('.');
  if (dot == name.npos) return name;
  const std::string_view end = name.substr(dot + 1);
  const bool is_extension = end.empty() || (IsASCIILetter(end[0]) && !Contains(end, " "));
  return is_extension ? name.substr(0, dot) : name;
}

}  // namespace platform
