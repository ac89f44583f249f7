#include "optimise/targets/files/used_colors.h"

#include <array>

Tamarind::Channel KeepUsedColors(const Tamarind::Channel& indexes, const GRect& cell, ColorTable& colors) {
  std::array<bool, ColorTable::kMaxCount> is_used{};
  indexes.VisitTiles(cell, [&](const GRect& piece, const uint8_t* pixels, ptrdiff_t row_bytes) {
    for (int32_t y = 0; y < piece.Height(); ++y)
      for (int32_t x = 0; x < piece.Width(); ++x) is_used[pixels[y * row_bytes + x]] = true;
    return true;
  });

  std::array<uint8_t, ColorTable::kMaxCount> new_indexes{};
  ColorTable used;
  for (int index = 0; index < colors.GetCount(); ++index) {
    if (!is_used[size_t(index)]) continue;
    new_indexes[size_t(index)] = uint8_t(used.GetCount());
    used.Append(colors.GetColor(index), colors.GetWeight(index));
  }
  if (used.GetCount() == colors.GetCount()) return indexes;

  colors = used;
  Tamarind::Channel result = indexes;
  result.SetBounds(cell);
  result.ProcessTiles(cell, [&](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    for (int32_t y = 0; y < piece.Height(); ++y)
      for (uint8_t* pixel = pixels + y * row_bytes; pixel != pixels + y * row_bytes + piece.Width(); ++pixel)
        *pixel = new_indexes[*pixel];
    return true;
  });
  return result;
}
