#include "host/names.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

namespace {

// How many letters must be changed, added or left out.
size_t CountDifferences(std::string_view a, std::string_view b) {
  std::vector<size_t> row(b.size() + 1);
  std::iota(row.begin(), row.end(), size_t(0));
  for (size_t i = 1; i <= a.size(); ++i) {
    size_t diagonal = std::exchange(row[0], i);
    for (size_t j = 1; j <= b.size(); ++j)
      diagonal = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, diagonal + (a[i - 1] != b[j - 1])}));
  }
  return row.back();
}

}  // namespace

std::string_view FindSimilarName(std::string_view name, std::span<const std::string_view> names) {
  constexpr size_t kFewLetters = 2;
  const auto nearest = std::ranges::min_element(names, {}, [&](auto other) { return CountDifferences(other, name); });
  return nearest != names.end() && CountDifferences(*nearest, name) <= kFewLetters ? *nearest : "";
}
