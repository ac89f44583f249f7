#include "host/command_line/frame_series.h"

#include <algorithm>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "platform/locale.h"
#include "platform/text/text_cutting.h"

namespace fs = std::filesystem;

namespace {

struct NumberedName {
  fs::path path;
  std::string text = {};  // with "0" for each number
  // Parts of the path that was split. They may have more digits than any type holds, and are compared by their count
  // first.
  std::vector<std::pair<size_t, std::string_view>> numbers = {};
};

NumberedName SplitName(const fs::path& path) {
  constexpr char kDigits[] = "0123456789";
  NumberedName name{path};
  for (std::string_view rest = path.native(); !rest.empty();) {
    const std::string_view before = rest.substr(0, rest.find_first_of(kDigits));
    name.text.append(before);
    rest.remove_prefix(before.size());
    if (rest.empty()) break;
    std::string_view number = rest.substr(0, rest.find_first_not_of(kDigits));
    rest.remove_prefix(number.size());
    platform::SkipAny(number, "0");
    name.numbers.emplace_back(number.size(), number);
    name.text += '0';
  }
  return name;
}

// Shells go by the bytes, or by the user's language.
bool IsSortedByShell(std::span<const NumberedName> names) {
  const auto is_before = [](const fs::path& a, const fs::path& b) { return platform::CompareTexts(a, b) < 0; };
  const auto get_text = [](const NumberedName& name) -> const std::string& { return name.path.native(); };
  return std::ranges::is_sorted(names, {}, get_text) || std::ranges::is_sorted(names, is_before, &NumberedName::path);
}

// How many of the first names differ in one number only: that in which the first two do, or else the last. Names that
// don't stand in order have numbers.
size_t CountVariants(std::span<const NumberedName> names) {
  auto numbers = names[0].numbers;
  const auto difference = std::ranges::mismatch(numbers, names[1].numbers).in1 - numbers.begin();
  const size_t place = std::min(size_t(difference), numbers.size() - 1);
  const auto end = std::ranges::find_if(names, [&](const NumberedName& name) {
    numbers[place] = name.numbers[place];
    return numbers != name.numbers;
  });
  return size_t(end - names.begin());
}

}  // namespace

void SortFrameSeries(std::vector<fs::path>& paths) {
  std::vector<NumberedName> names;
  std::ranges::transform(paths, std::back_inserter(names), SplitName);
  for (std::span<NumberedName> rest = names; !rest.empty();) {
    const auto end = std::ranges::find_if(rest, [&](const NumberedName& name) { return name.text != rest[0].text; });
    std::span<NumberedName> series = rest.first(size_t(end - rest.begin()));
    if (!IsSortedByShell(series)) series = series.first(CountVariants(series));
    if (IsSortedByShell(series)) std::ranges::stable_sort(series, {}, &NumberedName::numbers);
    rest = rest.subspan(series.size());
  }
  std::ranges::transform(names, paths.begin(), &NumberedName::path);
}
