#include "optimise/palette/color_count_table.h"

#include <algorithm>

NativeQuad ColorGroup::GetMean() const {
  const auto mean = [&](uint64_t sum) { return uint8_t((sum + count / 2) / count); };
  return {mean(blue), mean(green), mean(red), 255};
}

std::vector<ColorCount> ColorCountTable::GetColors() const {
  std::vector<ColorCount> colors;
  colors.reserve(used_);
  for (const ColorGroup& slot : slots_) {
    if (slot.key != 0) colors.push_back({slot.GetMean(), slot.count});
  }
  return colors;
}

std::vector<ColorCount> ColorCountTable::GetTopColors(size_t limit) const {
  std::vector<ColorCount> colors = GetColors();
  std::ranges::stable_sort(colors, std::greater(), &ColorCount::count);
  colors.resize(std::min(limit, colors.size()));
  return colors;
}
