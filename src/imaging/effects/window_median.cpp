#include "imaging/effects/window_median.h"

#include <array>
#include <utility>
#include <vector>

#include "foundation/parallel.h"

namespace {

// A histogram for each column of the window's height moves down the plane, and their sum along the row. Levels are
// counted in 16 groups of 16; the sum within a group is only brought up to date when the median falls into it.
template <class Count>
class ByteMedian {
 public:
  ByteMedian(int32_t columns, int32_t radius)
      : window_(2 * radius + 1), width_(columns + 2 * radius), groups_(size_t(width_)), levels_(size_t(width_) * 16) {}

  // `source` begins at the corner of the first window.
  void Run(PlaneRows<const uint8_t> source, PlaneRows<uint8_t> destination, int32_t rows, int32_t columns) {
    for (int32_t y = 0; y < window_ - 1; ++y) CountRow(source.Row(y), 1);
    for (int32_t y = 0; y < rows; ++y) {
      CountRow(source.Row(y + window_ - 1), 1);
      WriteRow(destination.Row(y), columns);
      CountRow(source.Row(y), Count(-1));
    }
  }

 private:
  using Bins = std::array<Count, 16>;

  void CountRow(const uint8_t* row, Count change) {
    EndPieceIfGivenUp();  // a wide window takes seconds
    for (ptrdiff_t x = 0; x < width_; ++x) {
      const uint8_t level = row[x];
      groups_[size_t(x)][level >> 4] += change;
      levels_[size_t((level >> 4) * width_ + x)][level & 15] += change;
    }
  }

  // Takes the sum of the window that begins at column `from` to the one at `to`.
  void MoveSum(Bins& kept, const Bins* columns, ptrdiff_t from, ptrdiff_t to) const {
    Bins sum = kept;
    if (2 * (to - from) >= window_) {
      sum = {};
      for (ptrdiff_t x = to; x < to + window_; ++x) {
        for (size_t i = 0; i < 16; ++i) sum[i] += columns[x][i];
      }
    } else {
      for (ptrdiff_t x = from; x < to; ++x) {
        for (size_t i = 0; i < 16; ++i) sum[i] += columns[x + window_][i] - columns[x][i];
      }
    }
    kept = sum;
  }

  void WriteRow(uint8_t* row, int32_t columns) const {
    Bins group_sum{};
    std::array<Bins, 16> level_sums{};
    std::array<ptrdiff_t, 16> summed_at;
    summed_at.fill(-window_);
    for (ptrdiff_t x = 0; x < columns; ++x) {
      MoveSum(group_sum, groups_.data(), x == 0 ? -window_ : x - 1, x);
      auto rank = uint32_t(int64_t{window_} * window_ / 2);
      const int32_t group = FindRank(group_sum.data(), rank);
      Bins& sum = level_sums[size_t(group)];
      MoveSum(sum, &levels_[size_t(group * width_)], std::exchange(summed_at[size_t(group)], x), x);
      row[x] = uint8_t(group * 16 + FindRank(sum.data(), rank));
    }
  }

  int32_t window_;
  ptrdiff_t width_;
  std::vector<Bins> groups_;  // by column
  std::vector<Bins> levels_;  // by group, then by column
};

}  // namespace

void TakeWindowMedian(PlaneRows<const uint8_t> source, PlaneRows<uint8_t> destination, int32_t rows, int32_t columns,
                      int32_t radius) {
  constexpr int32_t kMaxShortRadius = 127;  // its window has fewer than 65536 pixels
  source.base = source.Row(-radius) - radius;
  if (radius <= kMaxShortRadius) return ByteMedian<uint16_t>(columns, radius).Run(source, destination, rows, columns);
  ByteMedian<uint32_t>(columns, radius).Run(source, destination, rows, columns);
}
