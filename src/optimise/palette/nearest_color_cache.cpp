#include "optimise/palette/nearest_color_cache.h"

struct CNearestColorCache::Cube {
  std::array<int, 3> low;  // red, green, blue
  int side;
};

// The entries that can be the nearest to a colour of a cube.
class CNearestColorCache::Nearby {
 public:
  Nearby(Entries entries, const Cube& cube) {
    const auto from_middle = [&](const Entry& entry) {
      const int half = cube.side / 2;
      return Distance(entry, cube.low[0] + half, cube.low[1] + half, cube.low[2] + half);
    };
    const Entry central = *std::ranges::min_element(entries, {}, from_middle);
    for (const Entry& entry : entries) {
      if (entry.index == central.index || CanBeNearer(entry, central, cube)) entries_[count_++] = entry;
    }
  }

  Entries Get() const { return {entries_.data(), count_}; }

 private:
  // Whether some colour of the cube prefers `entry` to `other`. The difference of the two distances grows evenly along
  // each channel, so that it is least at a corner.
  static bool CanBeNearer(const Entry& entry, const Entry& other, const Cube& cube) {
    const auto least = [&](size_t channel, int a, int b) {
      const int corner = cube.low[channel] + (a > b ? cube.side - 1 : 0);
      return (a - b) * (a + b - 2 * corner);
    };
    const int difference = 3 * least(0, entry.red, other.red) + 6 * least(1, entry.green, other.green) +
                           2 * least(2, entry.blue, other.blue);
    return difference < 0 || (difference == 0 && entry.index < other.index);
  }

  std::array<Entry, ColorTable::kMaxCount> entries_;
  size_t count_ = 0;
};

namespace {

// Where finer cells begin to pay.
int ChooseCellBits(int64_t questions) {
  return questions < 4'000 ? 2 : questions < 50'000 ? 3 : questions < 400'000 ? 4 : questions < 3'000'000 ? 5 : 6;
}

}  // namespace

CNearestColorCache::CNearestColorCache(const ColorTable& table, int64_t questions)
    : table_(table),
      has_pinned_(table.GetPinnedCount() > 0),
      pinned_(table, table.GetPinnedRange()),
      cell_bits_(ChooseCellBits(questions)),
      cells_(size_t{1} << 3 * cell_bits_) {
  std::vector<Entry> entries;
  for (int i = 0; i < table.GetCount(); ++i) {
    const NativeQuad color = table.GetColor(i);
    if (color.alpha != 0) entries.push_back({color.red, color.green, color.blue, uint8_t(i)});
  }
  if (!entries.empty()) FillCells({{0, 0, 0}, 256}, entries);
}

// `entries` hold those that are nearest to the colours of the cube.
void CNearestColorCache::FillCells(const Cube& cube, Entries entries) {
  const int cell_side = 1 << (8 - cell_bits_);
  const Nearby nearby(entries, cube);
  const Entries found = nearby.Get();
  const auto [red, green, blue] = cube.low;
  if (found.size() == 1) {
    for (int r = red; r < red + cube.side; r += cell_side) {
      for (int g = green; g < green + cube.side; g += cell_side) {
        std::fill_n(&cells_[CellOf({r, g, blue})], cube.side / cell_side, Cell{found.front().index, 0});
      }
    }
  } else if (cube.side == cell_side) {
    cells_[CellOf(cube.low)] = {uint32_t(listed_.size()), uint32_t(found.size())};
    listed_.insert(listed_.end(), found.begin(), found.end());
  } else {
    const int half = cube.side / 2;
    for (int r : {red, red + half}) {
      for (int g : {green, green + half}) {
        for (int b : {blue, blue + half}) FillCells({{r, g, b}, half}, found);
      }
    }
  }
}
