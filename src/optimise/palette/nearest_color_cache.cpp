#include "optimise/palette/nearest_color_cache.h"

#include <algorithm>
#include <array>

#include "foundation/parallel.h"

// Cuts the colour cube into ever smaller ones and drops, on the way, the entries that can't be nearest any more.
class CNearestColorCache::Builder {
 public:
  struct Cube {
    std::array<int, 3> low;  // red, green, blue
    int side;
  };

  // Those entries that are nearest to some colour of the cube, and perhaps a few more.
  class Nearby {
   public:
    Nearby(std::span<const Entry> entries, const Cube& cube) {
      int limit = std::numeric_limits<int>::max();
      for (const Entry& entry : entries) limit = std::min(limit, FarthestDistance(entry, cube));
      for (const Entry& entry : entries) {
        if (LeastDistance(entry, cube) <= limit) entries_[count_++] = entry;
      }
    }
    std::span<const Entry> Get() const { return {entries_.data(), count_}; }

   private:
    static int LeastDistance(const Entry& entry, const Cube& cube) {
      const auto nearest = [&](size_t i, int level) {
        return std::clamp(level, cube.low[i], cube.low[i] + cube.side - 1);
      };
      return Distance(entry, nearest(0, entry.red), nearest(1, entry.green), nearest(2, entry.blue));
    }
    static int FarthestDistance(const Entry& entry, const Cube& cube) {
      const auto farthest = [&](size_t i, int level) {
        const int low = cube.low[i], high = low + cube.side - 1;
        return level - low > high - level ? low : high;
      };
      return Distance(entry, farthest(0, entry.red), farthest(1, entry.green), farthest(2, entry.blue));
    }

    std::array<Entry, ColorTable::kMaxCount> entries_;
    size_t count_ = 0;
  };

  // Calls `visit` for each cell of `side` levels with entries among which the nearest ones are.
  template <class Visit>
  static void VisitCells(const Cube& cube, std::span<const Entry> entries, int side, const Visit& visit) {
    if (cube.side == side) return visit(cube, entries);
    const Nearby nearby(entries, cube);
    const int half = cube.side / 2;
    for (int part = 0; part < 8; ++part) {
      const auto low = [&](size_t i) { return cube.low[i] + (part >> i & 1) * half; };
      VisitCells({{low(0), low(1), low(2)}, half}, nearby.Get(), side, visit);
    }
  }
};

CNearestColorCache::CNearestColorCache(const ColorTable& table, int precision)
    : table_(table), has_pinned_(table.GetPinnedCount() > 0), pinned_(table, table.GetPinnedRange()) {
  std::vector<Entry> entries;
  for (int i = 0; i < table.GetCount(); ++i) {
    const NativeQuad color = table.GetColor(i);
    if (color.alpha != 0) entries.push_back({color.red, color.green, color.blue, uint8_t(i)});
  }

  using Cube = Builder::Cube;
  const auto cell_of = [](const Cube& cube, int bits) { return CellOf(cube.low[0], cube.low[1], cube.low[2], bits); };
  if (precision >= 4) {
    answers_.resize(size_t{1} << 3 * kAnswerBits);
    ParallelFor(64, [&](int64_t piece) {
      const auto low = [&](int i) { return int(piece >> 2 * i & 3) * 64; };
      Builder::VisitCells({{low(0), low(1), low(2)}, 64}, entries, 4,
                          [&](const Cube& cube, std::span<const Entry> nearby) {
                            answers_[cell_of(cube, kAnswerBits)] =
                                uint8_t(Search(nearby, cube.low[0] + 2, cube.low[1] + 2, cube.low[2] + 2));
                          });
    });
  } else {
    lists_.resize(size_t{1} << 3 * kListBits);
    Builder::VisitCells({{0, 0, 0}, 256}, entries, 8, [&](const Cube& cube, std::span<const Entry> candidates) {
      const Builder::Nearby nearby(candidates, cube);
      lists_[cell_of(cube, kListBits)] = {uint32_t(listed_.size()), uint32_t(nearby.Get().size())};
      listed_.insert(listed_.end(), nearby.Get().begin(), nearby.Get().end());
    });
  }
}
