#include "host/command_line/frame_series.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "platform/locale.h"
#include "platform/text/ascii.h"

namespace fs = std::filesystem;

namespace {

struct NumberedName {
  std::string_view before;
  std::string_view number;  // digits, or empty
  std::string_view behind;
};

NumberedName SplitName(const fs::path& path, size_t start) {
  const std::string_view name = path.native();
  start = std::min(start, name.size());
  const size_t end = std::min(name.size(), name.find_first_not_of("0123456789", start));
  return {name.substr(0, start), name.substr(start, end - start), name.substr(end)};
}

// Where the first number begins in which two names differ.
size_t FindNumber(std::string_view a, std::string_view b) {
  size_t start = size_t(std::ranges::mismatch(a, b).in1 - a.begin());
  while (start > 0 && platform::IsASCIIDigit(uint8_t(a[start - 1]))) --start;
  return start;
}

// Numbers may have more digits than any type holds.
bool ComesBefore(std::string_view a, std::string_view b) {
  a.remove_prefix(std::min(a.size(), a.find_first_not_of('0')));
  b.remove_prefix(std::min(b.size(), b.find_first_not_of('0')));
  return a.size() != b.size() ? a.size() < b.size() : a < b;
}

// Shells go by the bytes, or by the user's language.
bool IsSortedByShell(std::span<const fs::path> names) {
  const auto is_before = [](const fs::path& a, const fs::path& b) { return platform::CompareTexts(a, b) < 0; };
  return std::ranges::is_sorted(names, {}, &fs::path::native) || std::ranges::is_sorted(names, is_before);
}

}  // namespace

void SortFrameSeries(std::vector<fs::path>& names) {
  for (auto first = names.begin(), end = first; first != names.end(); first = end) {
    end = std::next(first);
    if (end == names.end()) return;
    const size_t start = FindNumber(first->native(), end->native());
    const auto get_number = [start](const fs::path& name) { return SplitName(name, start).number; };
    end = std::find_if_not(end, names.end(), [&, model = SplitName(*first, start)](const fs::path& name) {
      const NumberedName split = SplitName(name, start);
      return split.before == model.before && split.behind == model.behind && !split.number.empty();
    });
    if (IsSortedByShell({first, end})) std::ranges::stable_sort(first, end, ComesBefore, get_number);
  }
}
