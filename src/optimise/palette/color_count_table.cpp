#include "optimise/palette/color_count_table.h"

#include <algorithm>

std::vector<ColorCount> ColorCountTable::GetColors() const {
  std::vector<ColorCount> colors;
  colors.reserve(used_);
  for (size_t slot = 0; slot < kSlots; ++slot) {
    if (colors_[slot] != 0) colors.push_back({NativeQuad::FromNumber(colors_[slot]), counts_[slot]});
  }
  return colors;
}

std::vector<ColorCount> ColorCountTable::GetTopColors(size_t limit) const {
  std::vector<ColorCount> colors = GetColors();
  std::ranges::stable_sort(colors, std::greater(), &ColorCount::count);
  colors.resize(std::min(limit, colors.size()));
  return colors;
}
