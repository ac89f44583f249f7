/*
 * Appends groups to the table and reads them out as mean colours.
 */
#include "optimise/palette/color_count_table.h"

#include <algorithm>

NativeQuad ColorGroup::GetMean() const {
  // Half the count rounds to the nearest: 5 / 2 gives 3. The count must not be 0.
  const auto mean = [&](uint64_t sum) { return uint8_t((sum + count / 2) / count); };
  return {mean(blue), mean(green), mean(red), 255};
}

uint16_t ColorCountTable::StartGroup(uint32_t key) {
  groups_.push_back({.key = key});
  // Numbers start at 1 because 0 marks a free slot.
  return uint16_t(++used_);
}

std::vector<ColorCount> ColorCountTable::GetColors() const {
  std::vector<ColorCount> colors;
  colors.reserve(used_);
  ForEachGroup([&](const ColorGroup& group) { colors.push_back({group.GetMean(), group.count}); });
  return colors;
}

std::vector<ColorCount> ColorCountTable::GetTopColors(size_t limit) const {
  std::vector<ColorCount> colors = GetColors();
  // Stable, so equal counts keep their slot order.
  std::ranges::stable_sort(colors, std::greater(), &ColorCount::count);
  colors.resize(std::min(limit, colors.size()));
  return colors;
}
