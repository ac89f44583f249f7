#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "optimise/palette/exact_color_index.h"
#include "target_settings/color_tables/color_table.h"

// Finds the entry of a table that looks most like a colour: green counts most, then red, then blue. Among equally near
// entries the first one is found, and a transparent one never.
//
// The searching is done when the object is made: then it knows for each cell of the colour cube which entries are worth
// a look, in most cases one or two. It doesn't change afterwards, so several threads may ask it.
//
// Small cells make quick answers, and take their time to be made. The answers are the same for any size.
class CNearestColorCache {
 public:
  // Made for about as many questions.
  explicit CNearestColorCache(const ColorTable& table, int64_t questions = int64_t{1} << 16);

  int FindNearestIndex(NativeQuad color) const {
    const Cell cell = cells_[CellOf({color.red, color.green, color.blue})];
    return cell.count == 0 ? int(cell.value) : Search(std::span(listed_).subspan(cell.value, cell.count), color);
  }

  // The pinned entry of exactly this colour, or -1; alpha doesn't count.
  int FindPinnedIndex(NativeQuad color) const { return has_pinned_ ? pinned_.FindOpaque(color) : -1; }

  const ColorTable& GetColorTable() const { return table_; }
  int GetTransparentIndex() const { return pinned_.GetTransparentIndex(); }  // -1 when the table has none

 private:
  struct Entry {
    uint8_t red;
    uint8_t green;
    uint8_t blue;
    uint8_t index;
  };
  using Entries = std::span<const Entry>;

  // The answer for every colour of the cell or, with a count, where its entries begin in `listed_`.
  struct Cell {
    uint32_t value : 23;
    uint32_t count : 9;
  };

  struct Cube;
  class Nearby;

  size_t CellOf(const std::array<int, 3>& color) const {
    const auto part = [&](size_t channel) { return size_t(color[channel] >> (8 - cell_bits_)); };
    return part(0) << 2 * cell_bits_ | part(1) << cell_bits_ | part(2);
  }
  static int Distance(const Entry& entry, int red, int green, int blue) {
    const int r = entry.red - red, g = entry.green - green, b = entry.blue - blue;
    return 3 * r * r + 6 * g * g + 2 * b * b;
  }
  static int Search(Entries entries, NativeQuad color) {
    // The distance and the index in one number: the loop has no branch that depends on the pixels.
    int best = std::numeric_limits<int>::max();
    for (const Entry& entry : entries) {
      best = std::min(best, Distance(entry, color.red, color.green, color.blue) << 8 | entry.index);
    }
    return best & 255;
  }
  void FillCells(const Cube& cube, Entries entries);

  ColorTable table_;
  bool has_pinned_;
  CExactColorIndex pinned_;
  int cell_bits_;  // of each channel that choose the cell
  std::vector<Cell> cells_;
  std::vector<Entry> listed_;
};
