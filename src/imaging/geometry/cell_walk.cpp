/*
 * Finds the cells under a line and counts its steps through them in whole numbers.
 * PrepareLineSegment must come first: it nudges the line and cuts its cells to the clip, and the
 * step functions then walk between two such cells. Column runs are row runs of the transposed
 * line.
 */
#include "imaging/geometry/cell_walk.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "imaging/geometry/fixed_point.h"

namespace {

// Cuts the cells at the rows `low` and `high`.
bool ClipLineToRange(const LineSegment& line, int32_t low, int32_t high, LineSegment& cells) {
  const bool runs_down = cells.start.v <= cells.end.v;
  VPoint& upper = runs_down ? cells.start : cells.end;
  VPoint& lower = runs_down ? cells.end : cells.start;
  if (lower.v < low || upper.v > high || low > high) return false;
  const int32_t first_column = std::min(upper.h, lower.h), last_column = std::max(upper.h, lower.h);
  // The column where the line crosses the upper border of a row. It is used only when an end lies
  // outside the range, so the rise isn't 0 then.
  const auto column_above = [&](int64_t row) {
    const auto rise = double(line.Rise());
    const double h = (double(row * kSubpixels - line.start.v) * double(line.Run()) + line.start.h * rise) / rise;
    return std::clamp(DoubleToLong(rise < 0 ? std::floor(h) : h) >> kSubpixelBits, first_column, last_column);
  };
  if (upper.v < low) upper = {low, column_above(low)};
  if (lower.v > high) lower = {high, column_above(int64_t{high} + 1)};
  return true;
}

}  // namespace

bool LineSegment::IsShallow() const { return std::abs(Rise()) < std::abs(Run()); }

LineSegment LineSegment::Shifted(VPoint by) const {
  const auto shift = [by](VPoint point) {
    return VPoint{Saturate<int32_t>(int64_t{point.v} + by.v), Saturate<int32_t>(int64_t{point.h} + by.h)};
  };
  return {shift(start), shift(end)};
}

// Setting the lowest bit keeps a point in its cell. For a slanted line the run becomes odd and the
// rise even; with odd rows at the ends, it can't pass exactly through a corner where four cells
// meet.
void LineSegment::Nudge() {
  start = {start.v | 1, start.h | 1};
  end = {end.v | 1, end.h | 1};
  if (start.h != end.h) (start.h < end.h ? start : end).h &= ~1;
}

bool PrepareLineSegment(LineSegment& line, const VRect& clip, LineSegment& cells, LineSegment& clipped_cells) {
  line.Nudge();
  clipped_cells = cells = {CellOf(line.start), CellOf(line.end)};
  if (!ClipLineToRange(line, clip.top, clip.bottom, clipped_cells)) return false;
  LineSegment transposed = clipped_cells.Transposed();
  if (!ClipLineToRange(line.Transposed(), clip.left, clip.right, transposed)) return false;
  clipped_cells = transposed.Transposed();
  return true;
}

void StepLineRowRuns(const LineSegment& line, const LineSegment& cells, int32_t*& cursor) {
  const int64_t rise = std::abs(line.Rise()), run = std::abs(line.Run());
  const auto to_border = [](int64_t cell, int64_t position, bool forward) {
    return forward ? (cell + 1) * kSubpixels - position : position - cell * kSubpixels;
  };
  // Not negative while the line meets the next column before the next row.
  auto lead = int64_t((Wide128{to_border(cells.start.v, line.start.v, line.Rise() >= 0)} * run -
                       Wide128{to_border(cells.start.h, line.start.h, line.Run() >= 0)} * rise) >>
                      kSubpixelBits);
  // Counting both kinds of steps makes the walk end in its last cell, even where clipping has rounded.
  for (int64_t rows = std::abs(cells.Rise()), columns = std::abs(cells.Run()); rows + columns > 0;) {
    // A line from row 1, column 0 to row 33, column 69 starts with a lead of 34: two column steps
    // bring it to 2 and -30, then a row step opens a new run. The runs grow by 2 and 0. The buffer
    // needs room for one more run per row step.
    if (columns > 0 && (lead >= 0 || rows == 0)) {
      ++*cursor;
      lead -= rise;
      --columns;
    } else {
      *++cursor = 0;
      lead += run;
      --rows;
    }
  }
}

void StepLineColumnRuns(const LineSegment& line, const LineSegment& cells, int32_t*& cursor) {
  StepLineRowRuns(line.Transposed(), cells.Transposed(), cursor);
}

void ReverseRuns(int32_t* runs, int32_t count) { std::reverse(runs, runs + std::max(count, 0)); }
