#include "imaging/geometry/resize_table.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "foundation/rounding.h"

namespace {

// The range of samples that a kernel works on, in the middle of scaling: where the source's ends lie on it.
struct Grid {
  double low;
  double high;
  int32_t base;  // the number of its first sample
  int32_t count;
};

double Remap(double x0, double y0, double x1, double y1, double x) {
  return std::abs(x1 - x0) < 1e-6 ? (y0 + y1) / 2 : y0 + (y1 - y0) * (x - x0) / (x1 - x0);
}

// Boxes as the grid divides the source. Where a cell would have no sample of its own, the samples are shared out evenly
// instead, and the grid follows.
std::vector<int32_t> MakeBoxes(const ResizeAxis& axis, Grid& grid) {
  const int32_t count = axis.source_high - axis.source_low;
  std::vector<int32_t> boxes(static_cast<size_t>(grid.count));
  const auto edge = [&](int32_t i) {
    const double position = Remap(grid.low, axis.source_low, grid.high, axis.source_high, double(i) + grid.base);
    return int32_t(std::clamp(std::floor(position - axis.source_low), 0.0, double(count)));
  };
  for (int32_t i = 0, before = edge(0); i < grid.count; ++i) {
    const int32_t next = edge(i + 1);
    boxes[size_t(i)] = next - before;
    before = next;
  }
  if (std::ranges::all_of(boxes, [](int32_t size) { return size > 0; })) return boxes;

  grid.low = grid.base;
  grid.high = double(grid.base) + grid.count;
  for (int64_t i = 0; i < grid.count; ++i) {
    boxes[size_t(i)] = int32_t((i + 1) * count / grid.count - i * count / grid.count);
  }
  return boxes;
}

void TakeNearest(const ResizeAxis& axis, ResizeTable& table) {
  const int32_t count = axis.source_high - axis.source_low;
  for (int32_t i = axis.target_low; i < axis.target_high; ++i) {
    const double position = (i + 0.5 - axis.mapped_low) / (axis.mapped_high - axis.mapped_low) * count;
    // A place just before the next sample counts as its own.
    const int32_t nearest = int32_t((int64_t{RoundToLong(position * ResampleKernel::kPhases)} + 3) >> 7);
    table.positions.push_back(std::clamp(nearest, 0, count - 1));
  }
}

void LookBetween(const ResizeAxis& axis, const Grid& grid, ResizeTable& table) {
  const int32_t last = (grid.count - 1) * ResampleKernel::kPhases;
  for (int32_t i = axis.target_low; i < axis.target_high; ++i) {
    const double share = (i + 0.5 - axis.mapped_low) / (axis.mapped_high - axis.mapped_low);
    const double position = grid.low + share * (grid.high - grid.low) - grid.base - 0.5;
    const int32_t place = std::clamp(RoundToLong(position * ResampleKernel::kPhases), 0, last);
    table.positions.push_back(place / ResampleKernel::kPhases);
    table.phases.push_back(uint8_t(place % ResampleKernel::kPhases));
  }
}

}  // namespace

ResizeTable MakeResizeTable(const ResizeAxis& axis, Interpolation interpolation) {
  const int32_t source_count = axis.source_high - axis.source_low, target_count = axis.target_high - axis.target_low;
  const double mapped_size = axis.mapped_high - axis.mapped_low;
  ResizeTable table;
  const bool is_shift = source_count == target_count && std::abs(mapped_size - source_count) <= 1e-6;
  if (interpolation == Interpolation::kNearest || source_count == 1 || is_shift) {
    TakeNearest(axis, table);
    return table;
  }

  const bool is_linear = interpolation == Interpolation::kLinear;
  Grid grid{double(axis.source_low), double(axis.source_high), axis.source_low, source_count};
  if (target_count == 1 || (is_linear && source_count > 2 * int64_t{target_count})) {
    grid = {axis.mapped_low, axis.mapped_high, axis.target_low, target_count};
    table.boxes = MakeBoxes(axis, grid);
    table.positions.resize(size_t(target_count));
    std::iota(table.positions.begin(), table.positions.end(), 0);
    return table;
  }
  // The widest kernel serves a reduction to a quarter; boxes do the rest.
  const int64_t support = 4 * int64_t{target_count};
  if (!is_linear && source_count > support) {
    const auto to_grid = [&](double mapped) {
      return Remap(axis.target_low, 0, axis.target_high, double(support), mapped);
    };
    grid = {to_grid(axis.mapped_low), to_grid(axis.mapped_high), 0, int32_t(support)};
    table.boxes = MakeBoxes(axis, grid);
  }
  table.kernel = MakeResampleKernel(interpolation, mapped_size / (grid.high - grid.low), mapped_size / source_count);
  LookBetween(axis, grid, table);
  return table;
}
