#pragma once

#include <cstddef>
#include <cstdint>
#include <limits>
#include <span>
#include <vector>

#include "optimise/palette/exact_color_index.h"
#include "optimise/settings/color_table.h"

// Finds the entry of a table that looks most like a colour: green counts most, then red, then blue. Among equally near
// entries the first one is found, and the transparent entry never.
//
// All the searching is done when the object is made. It doesn't change afterwards, so several threads may ask it.
class CNearestColorCache {
 public:
  // Answers are exact for a `precision` of 1 or 2. From 4 up, blocks of 4 levels in each channel get one answer, that
  // for their middle, and every question costs the same.
  CNearestColorCache(const ColorTable& table, int precision);

  int FindNearestIndex(NativeQuad color) const { return FindNearestIndex(color.red, color.green, color.blue); }
  int FindNearestIndex(int red, int green, int blue) const {
    if (!answers_.empty()) return answers_[CellOf(red, green, blue, kAnswerBits)];
    const List& list = lists_[CellOf(red, green, blue, kListBits)];
    return Search(std::span(listed_).subspan(list.begin, list.count), red, green, blue);
  }

  // The pinned entry of exactly this colour, or -1; alpha doesn't count.
  int FindPinnedIndex(NativeQuad color) const { return has_pinned_ ? pinned_.FindOpaque(color) : -1; }

  const ColorTable& GetColorTable() const { return table_; }
  int GetTransparentIndex() const { return pinned_.GetTransparentIndex(); }

 private:
  // The colour cube in cells of 4 levels a side when one answer for each is precise enough, else in cells of 8 levels,
  // each with a list of the entries that are nearest to some colour inside.
  static constexpr int kAnswerBits = 6;
  static constexpr int kListBits = 5;

  struct Entry {
    uint8_t red;
    uint8_t green;
    uint8_t blue;
    uint8_t index;
  };
  struct List {
    uint32_t begin;
    uint32_t count;
  };
  class Builder;

  static size_t CellOf(int red, int green, int blue, int bits) {
    const int shift = 8 - bits;
    return size_t(red >> shift) << 2 * bits | size_t(green >> shift) << bits | size_t(blue >> shift);
  }
  static int Distance(const Entry& entry, int red, int green, int blue) {
    const int r = entry.red - red, g = entry.green - green, b = entry.blue - blue;
    return 3 * r * r + 6 * g * g + 2 * b * b;
  }
  static int Search(std::span<const Entry> entries, int red, int green, int blue);

  ColorTable table_;
  bool has_pinned_;
  CExactColorIndex pinned_;
  std::vector<uint8_t> answers_;
  std::vector<List> lists_;
  std::vector<Entry> listed_;
};

inline int CNearestColorCache::Search(std::span<const Entry> entries, int red, int green, int blue) {
  int nearest = 0;
  int least = std::numeric_limits<int>::max();
  for (const Entry& entry : entries) {
    const int distance = Distance(entry, red, green, blue);
    if (distance < least) {
      least = distance;
      nearest = entry.index;
    }
  }
  return nearest;
}
