/*
 * Floods regions of a plane from seeds and carries values along lines. One fill turns seed
 * markers, and the fillable markers joined to them, into full samples and gathers their bounds.
 * The other spreads a seed's level from neighbour to neighbour, highest level first, in a work
 * plane that is copied over the source at the end. Two line passes run forward in place, so each
 * sample depends on what the ones before it left. Nothing is kept between calls.
 */
#include <algorithm>
#include <vector>

#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"
#include "imaging/suites/selection/selection_suite.h"

namespace SelectionSuite {
namespace {

using MemorySuite::CRect;

struct Position {
  int32_t row;
  int32_t column;
};

// Fills run by run from one seed, and takes what it filled into `bounds`.
template <class Sample>
void FillRegion(PlaneRows<Sample> markers, int32_t rows, int32_t columns, Position seed, CRect& bounds) {
  constexpr Sample kFillable = kFillableMarker<Sample>;
  // The scan hands over a seed marker, but only fillable samples are filled, so the seed has to
  // become one first.
  markers.Row(seed.row)[seed.column] = kFillable;
  std::vector<Position> pending{seed};
  while (!pending.empty()) {
    const auto [row, column] = pending.back();
    pending.pop_back();
    Sample* line = markers.Row(row);
    // The runs above and below can both push the same stretch before it is popped, so it may be
    // full by now.
    if (line[column] != kFillable) continue;
    int32_t left = column, right = column + 1;
    while (left > 0 && line[left - 1] == kFillable) --left;
    while (right < columns && line[right] == kFillable) ++right;
    std::fill(line + left, line + right, SampleDepth<Sample>::kFull);
    bounds = {.top = std::min(bounds.top, row),
              .left = std::min(bounds.left, left),
              .bottom = std::max(bounds.bottom, row + 1),
              .right = std::max(bounds.right, right)};
    for (const int32_t next : {row - 1, row + 1}) {
      if (next < 0 || next >= rows) continue;
      const Sample* beside = markers.Row(next);
      for (int32_t i = left; i < right; ++i) {
        // Only the first sample of each fillable stretch beside the run is pushed, as popping it
        // fills the whole stretch. For a run over columns 2 to 6 with 1, 2, 3 and 5 fillable
        // beside it, 2 and 5 are pushed, and 2 then grows left to 1.
        if (beside[i] == kFillable && (i == left || beside[i - 1] != kFillable)) pending.push_back({next, i});
      }
    }
  }
}

template <class Sample>
bool FillMarkedRegions(Sample* markers, int32_t rows, int32_t columns, ptrdiff_t row_bytes, CRect& bounds) {
  const PlaneRows plane{markers, row_bytes};
  // Starts inside out, so that the first run sets all four sides. `bounds` keeps its old value
  // when there is no seed.
  CRect filled{.top = rows, .left = columns};
  bool found = false;
  for (int32_t row = 0; row < rows; ++row) {
    for (int32_t i = 0; i < columns; ++i) {
      // A second seed in a region is not fillable yet and is passed over by that fill; the scan
      // turns to it later.
      if (plane.Row(row)[i] != kSeedMarker<Sample>) continue;
      FillRegion(plane, rows, columns, {row, i}, filled);
      found = true;
    }
  }
  if (found) bounds = filled;
  return found;
}

// What is carried never grows on its way. So the levels are spread from the highest down, and each sample spreads once.
template <class Sample, class Carry>
void SpreadByLevel(PlaneRows<Sample> reached, int32_t rows, int32_t columns, Position seed, Sample seed_level,
                   const Carry& carry) {
  // One stack for each level, dropped once it is done. `carry` must not return more than the level
  // it was given, or the index would lie past the end.
  std::vector<std::vector<Position>> pending(size_t{seed_level} + 1);
  reached.Row(seed.row)[seed.column] = seed_level;
  pending[seed_level].push_back(seed);
  for (int32_t level = seed_level; level > 0; --level, pending.pop_back()) {
    while (!pending[level].empty()) {
      const Position from = pending[level].back();
      pending[level].pop_back();
      // A higher level came after this entry was pushed, and the sample has already spread from
      // there.
      if (reached.Row(from.row)[from.column] != level) continue;
      for (const Position step : {Position{-1, 0}, {1, 0}, {0, -1}, {0, 1}}) {
        const Position to{from.row + step.row, from.column + step.column};
        if (to.row < 0 || to.row >= rows || to.column < 0 || to.column >= columns) continue;
        const int32_t carried = carry(level, from, to);
        Sample& best = reached.Row(to.row)[to.column];
        if (carried <= best) continue;
        best = static_cast<Sample>(carried);
        pending[carried].push_back(to);
      }
    }
  }
}

template <class Sample>
void ConnectedFill(Sample* plane, Sample* work, const Sample* cost, int32_t rows, int32_t columns, int32_t seed_row,
                   int32_t seed_column, ptrdiff_t plane_row_bytes, ptrdiff_t work_row_bytes, ptrdiff_t cost_row_bytes,
                   Sample tolerance) {
  const auto level_at = [=](Position p) { return PlaneRows{plane, plane_row_bytes}.Row(p.row)[p.column]; };
  const auto cost_at = [=](Position p) { return PlaneRows{cost, cost_row_bytes}.Row(p.row)[p.column]; };
  const Position seed{seed_row, seed_column};
  // The range tests come first because `level_at` reads the plane. A seed that is outside or empty
  // selects nothing.
  if (seed_row < 0 || seed_row >= rows || seed_column < 0 || seed_column >= columns || level_at(seed) == 0) {
    return MemorySuite::FillRect(plane, rows, columns, plane_row_bytes, 0);
  }
  // A rise above the tolerance blocks the step. A fall in cost is taken off the level: from level
  // 200, with the cost going from 50 to 30, 180 is left, and a sample of 150 lowers that to 150.
  const auto carry = [&](int32_t level, Position from, Position to) -> int32_t {
    if (level_at(to) - level_at(from) > tolerance) return 0;
    if (cost != nullptr) level -= std::max(0, cost_at(from) - cost_at(to));
    return std::min<int32_t>(level, level_at(to));
  };
  // `work` holds the best level so far and must start at zero. `carry` reads `plane` until the
  // copy, so the two must not overlap.
  MemorySuite::FillRect(work, rows, columns, work_row_bytes, 0);
  SpreadByLevel(PlaneRows{work, work_row_bytes}, rows, columns, seed, level_at(seed), carry);
  MemorySuite::CopyRect(work, plane, rows, columns, work_row_bytes, plane_row_bytes);
}

template <class Sample>
void DecayMaxLines(Sample* plane, int32_t lines, int32_t length, ptrdiff_t line_step, ptrdiff_t step, Sample decay) {
  for (ptrdiff_t line = 0; line < lines; ++line) {
    const PlaneRows samples{PlaneRows{plane, line_step}.Row(line), step};
    Sample running = 0;
    for (ptrdiff_t i = 0; i < length; ++i) {
      // Taking off no more than `running` keeps an unsigned sample from wrapping. With a decay of
      // 10, the samples 100, 0, 95 become 100, 90, 95.
      running = std::max<Sample>(running - std::min(running, decay), *samples.Row(i));
      *samples.Row(i) = running;
    }
  }
}

template <class Sample>
void PropagateNearest(Sample* strength, Sample* value, int32_t lines, int32_t length, ptrdiff_t line_step,
                      ptrdiff_t step) {
  constexpr auto kLevel = static_cast<Sample>(std::is_floating_point_v<Sample> ? 1.0 / kFull16 : 1);
  for (ptrdiff_t line = 0; line < lines; ++line) {
    const PlaneRows strengths{PlaneRows{strength, line_step}.Row(line), step};
    const PlaneRows values{PlaneRows{value, line_step}.Row(line), step};
    Sample reach = 0, carried = 0;
    for (ptrdiff_t i = 0; i < length; ++i) {
      // The reach stops falling at the last level instead of zero, so a value is carried to the
      // end of the line: strengths 3, 0, 0, 0 become 3, 2, 1, 1.
      if (reach > kLevel) reach -= kLevel;
      // Until a first strength is met, samples keep what they have. A strength equal to the reach
      // loses to the carried value.
      if (reach == 0 || *strengths.Row(i) > reach) {
        reach = *strengths.Row(i);
        carried = *values.Row(i);
      } else {
        *strengths.Row(i) = reach;
        *values.Row(i) = carried;
      }
    }
  }
}

}  // namespace

FillRegionsLoop<uint8_t>& FillMarkedRegions8 = FillMarkedRegions<uint8_t>;
FillRegionsLoop<uint16_t>& FillMarkedRegions16 = FillMarkedRegions<uint16_t>;
ConnectedFillLoop<uint8_t>& ConnectedFill8 = ConnectedFill<uint8_t>;
ConnectedFillLoop<uint16_t>& ConnectedFill16 = ConnectedFill<uint16_t>;
DecayLoop<uint8_t>& DecayMaxLines8 = DecayMaxLines<uint8_t>;
DecayLoop<uint16_t>& DecayMaxLines16 = DecayMaxLines<uint16_t>;
PropagateLoop<uint8_t>& PropagateNearest8 = PropagateNearest<uint8_t>;
PropagateLoop<uint16_t>& PropagateNearest16 = PropagateNearest<uint16_t>;
PropagateLoop<float>& PropagateNearestF = PropagateNearest<float>;

}  // namespace SelectionSuite
