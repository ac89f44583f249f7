/*
 * Plans the scaling of one axis: for each target sample, which input sample to start from and
 * which phase of the kernel to use. MakeResizeTable settles on one of three ways: picking the
 * nearest sample, averaging boxes of source samples, or applying a kernel, with boxes before it if
 * the reduction is strong. The intermediate samples form a Grid, which MakeBoxes may move;
 * LookBetween must therefore run after it. Where there are boxes, positions number the boxes,
 * otherwise source samples counted from source_low.
 */
#include "imaging/geometry/resize_table.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "foundation/rounding.h"
#include "imaging/geometry/fixed_point.h"

namespace {

// The samples that a kernel works on, in the middle of scaling.
struct Grid {
  Interval source;  // where the axis's source interval lies on them
  int32_t base;     // the number of the first
  int32_t count;
};

// Boxes as the grid divides the source; false where a cell would have no sample of its own.
bool MakeBoxesOnGrid(const Grid& grid, ResizeTable& table) {
  const ResizeAxis& axis = table.axis;
  // The source sample at which cell `i` begins, counted from source_low. Neighbouring boxes share
  // an edge, so no sample is lost or used twice: cells of 2.5 samples have edges at 0, 2, 5 and 7,
  // and make boxes of 2, 3 and 2.
  const auto edge = [&](int32_t i) {
    const double position = Remap(grid.source, axis.source, double(i) + grid.base);
    return int32_t(std::clamp(std::floor(position - axis.source_low), 0.0, double(axis.GetSourceCount())));
  };
  table.first_box_edge = edge(0);
  for (int32_t i = 0; i < grid.count; ++i) table.boxes.push_back(edge(i + 1) - edge(i));
  return std::ranges::all_of(table.boxes, [](int32_t size) { return size > 0; });
}

// Otherwise the samples are shared out evenly, and the grid follows. So they are in perspective, where the target's
// cells don't tell which samples are needed.
void MakeBoxes(Grid& grid, ResizeTable& table) {
  const ResizeAxis& axis = table.axis;
  // A failed attempt leaves its sizes in the table; both fields are overwritten below.
  if (axis.perspective.IsLinear() && MakeBoxesOnGrid(grid, table)) return;
  const auto to_grid = [&](double x) {
    return Remap(axis.source_low, grid.base, axis.source_high, double(grid.base) + grid.count, x);
  };
  // Even boxes lie elsewhere than the grid's cells did, so the source interval has to be placed
  // anew, or LookBetween would read at shifted positions.
  grid.source = {to_grid(axis.source.start), to_grid(axis.source.end)};
  table.first_box_edge = 0;
  table.boxes = MakeEvenBoxes(axis.GetSourceCount(), grid.count);
}

// Where in the source interval the centre of a new sample lies.
double ShareAt(const ResizeAxis& axis, int32_t target) {
  return axis.perspective.MapFraction(axis.mapped.FractionAt(target + 0.5));
}

void TakeNearest(ResizeTable& table) {
  const ResizeAxis& axis = table.axis;
  const Interval source{axis.source.start - axis.source_low, axis.source.end - axis.source_low};
  // Counted in 1/128 of a sample, with 3 added before rounding down: 4.98 is 637, becomes 640 and
  // gives sample 5, while 4.97 is 636 and stays at 4.
  for (int32_t i = axis.target_low; i < axis.target_high; ++i) {
    // A place just before the next sample counts as its own.
    const auto nearest =
        int32_t((int64_t{RoundToLong(source.At(ShareAt(axis, i)) * ResampleKernel::kPhases)} + 3) >> 7);
    // The order matters for an empty source, where the upper limit is -1: the outer maximum still
    // gives 0.
    table.positions.push_back(std::max(std::min(nearest, axis.GetSourceCount() - 1), 0));
  }
}

void LookBetween(const Grid& grid, ResizeTable& table) {
  const int32_t last = Saturate<int32_t>((int64_t{grid.count} - 1) * ResampleKernel::kPhases);
  for (int32_t i = table.axis.target_low; i < table.axis.target_high; ++i) {
    // Sample centres lie at halves, so 0.5 comes off to count from the first centre. Enlarging 2
    // samples to 4, target 1 has its centre at 0.75 and so the position 0.25: sample 0, phase 32.
    const double position = grid.source.At(ShareAt(table.axis, i)) - grid.base - 0.5;
    // Target centres beyond the first or last sample's centre stay on that sample, with phase 0.
    const int32_t place = std::clamp(RoundToLong(position * ResampleKernel::kPhases), 0, last);
    table.positions.push_back(place / ResampleKernel::kPhases);
    table.phases.push_back(uint8_t(place % ResampleKernel::kPhases));
  }
}

}  // namespace

ResizeTable::Span ResizeTable::GetSourceSpan(Span target) const {
  // The target span must not be empty, as its last sample, high - 1, decides the end.
  return {axis.source_low + PositionAt(target.low), axis.source_low + PositionAt(target.high - 1) + 1};
}

// Finds the target samples whose position falls into the source span, by binary search, so
// positions must not descend. They are read as offsets from source_low, which they are only
// without boxes. Positions 0, 0, 1, 1, 2, 2 and the source span 1 to 2 give the targets 2 to 4.
ResizeTable::Span ResizeTable::GetDestSpan(Span source) const {
  const auto first_from = [this](int64_t x) {
    return axis.target_low + int32_t(std::ranges::lower_bound(positions, x - axis.source_low) - positions.begin());
  };
  return {first_from(source.low), first_from(source.high)};
}

ResizeStepper ResizeTable::GetStepper(int32_t target) const {
  ResizeStepper stepper{.index = target - axis.target_low,
                        .input_count = boxes.empty() ? axis.GetSourceCount() : int32_t(boxes.size()),
                        .output_count = axis.GetTargetCount()};
  if (axis.perspective.IsLinear()) return stepper;
  stepper.mode = ResizeStepper::Mode::kPerspective;
  // `reversed` serves as the index of the end that gets the full factor; the other end gets it
  // divided by the ratio.
  stepper.end_factors[axis.perspective.reversed] = kFractOne;
  stepper.end_factors[!axis.perspective.reversed] = RoundToLong(kFractOne / axis.perspective.ratio);
  return stepper;
}

ResizeStepper ResizeTable::GetBoxStepper(int32_t box) const {
  return {.index = box, .input_count = axis.GetSourceCount(), .output_count = int32_t(boxes.size())};
}

ResizeTable MakeResizeTable(const ResizeAxis& axis, Interpolation interpolation) {
  const int32_t source_count = axis.GetSourceCount(), target_count = axis.GetTargetCount();
  const bool is_straight = axis.perspective.IsLinear();
  ResizeTable table;
  table.axis = axis;
  // Equal counts and lengths mean a mere shift, for which samples are copied instead of blended.
  const bool is_shift =
      is_straight && source_count == target_count && std::abs(axis.mapped.Length() - axis.source.Length()) <= 1e-6;
  if (interpolation == Interpolation::kNearest || source_count <= 1 || target_count < 1 || is_shift) {
    TakeNearest(table);
    return table;
  }

  // The widest kernel serves a reduction to a quarter, the linear one none; boxes do the rest.
  const bool is_linear = interpolation == Interpolation::kLinear;
  const int32_t support = RoundToLong(axis.perspective.ratio * (is_linear ? 1.0 : 4.0) * target_count);
  // At a ratio of 1, a cubic from 1000 to 100 samples has a support of 400, so boxes first reduce
  // 1000 to 400. From 300 samples no boxes are needed, since 300 is below the support.
  const bool needs_boxes = source_count > 2 * int64_t{target_count} && source_count > support;
  if (target_count == 1 || (needs_boxes && is_linear && is_straight)) {
    // Here the target samples themselves are the grid: each one is the average of its own box, and
    // no kernel follows.
    Grid cells{axis.mapped, axis.target_low, target_count};
    MakeBoxes(cells, table);
    table.positions.resize(size_t(target_count));
    std::iota(table.positions.begin(), table.positions.end(), 0);
    return table;
  }
  Grid grid{axis.source, axis.source_low, source_count};
  if (needs_boxes) {
    const auto to_grid = [&](double mapped) { return Remap(axis.target_low, 0, axis.target_high, support, mapped); };
    grid = {{to_grid(axis.mapped.start), to_grid(axis.mapped.end)}, 0, support};
    MakeBoxes(grid, table);
  }
  const double size = axis.mapped.Length();
  // In the example of 1000 to 100, the kernel is as wide as for 100 / 400 = 0.25, but as sharp as
  // for 0.1. In perspective the scale changes along the axis, so the default scales are used.
  table.kernel = is_straight
                     ? MakeResampleKernel(interpolation, size / grid.source.Length(), size / axis.source.Length())
                     : MakeResampleKernel(interpolation);
  LookBetween(grid, table);
  return table;
}

ResizeTable MakeAxisResizeTable(double weight0, double weight1, ResizeAxis axis, Interpolation interpolation) {
  const double first = std::abs(weight0), second = std::abs(weight1);
  // Weights within 3 % of each other count as equal: 1 and 0.98 make a straight axis, 1 and 0.96
  // don't. Two zeros are alike too, and never reach PerspectiveRatio.
  const bool are_alike = 0.97 * std::max(first, second) <= std::min(first, second);
  axis.perspective = are_alike ? Perspective{} : PerspectiveRatio(first, second);
  return MakeResizeTable(axis, interpolation);
}

std::vector<int32_t> MakeEvenBoxes(int32_t samples, int32_t boxes) {
  std::vector<int32_t> sizes;
  // Differences of rounded-down edges, so the sizes add up to `samples` and differ by at most 1:
  // 10 samples in 4 boxes have the edges 0, 2, 5, 7, 10 and the sizes 2, 3, 2, 3. The 64-bit `i`
  // keeps the products from overflowing.
  for (int64_t i = 0; i < boxes; ++i) sizes.push_back(int32_t((i + 1) * samples / boxes - i * samples / boxes));
  return sizes;
}
