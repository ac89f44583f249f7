#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "target_settings/color_tables/color_table.h"

class LProgressScope;

// An entry of a table for every colour at one look: the colour cube is cut into 64 x 64 x 64 cells, and each has the
// entry whose cell is the fewest steps away, where a step in green counts 6, in red 3 and in blue 2. Transparent
// entries are never found. It doesn't change once it is made, so several threads may ask it.
class CInverseColorMap {
 public:
  explicit CInverseColorMap(const ColorTable& table, LProgressScope* progress = nullptr);

  // Alpha doesn't count; 0 when the table has no entry to be seen.
  int FindIndex(NativeQuad color) const { return indexes_[CellOf(color)]; }

  const ColorTable& GetColorTable() const { return table_; }

 private:
  static size_t CellOf(NativeQuad color) {
    return size_t(color.red >> 2 << 12 | color.green >> 2 << 6 | color.blue >> 2);
  }

  ColorTable table_;
  std::vector<uint8_t> indexes_;
};
