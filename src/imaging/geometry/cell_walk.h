// The cells that a line passes through, found exactly. Cells are pixels for outlines and sub-samples for fills; points
// count 1/32 cells.
#pragma once

#include <cstdint>

#include "imaging/geometry/rect_mapping.h"

inline constexpr int kSubpixelBits = 5;
inline constexpr VPoint kSubpixelScale{kSubpixels, kSubpixels};

constexpr VPoint CellOf(VPoint point) { return {point.v >> kSubpixelBits, point.h >> kSubpixelBits}; }

constexpr VRect ScaleRect(const VRect& rect, VPoint factors) {
  const auto times = [](int64_t coordinate, int32_t factor) { return Saturate<int32_t>(coordinate * factor); };
  return {times(rect.top, factors.v), times(rect.left, factors.h), times(rect.bottom, factors.v),
          times(rect.right, factors.h)};
}

// The same mapping for points in 1/32 pixels, onto a grid of so many cells to a pixel.
constexpr RectMapping ToSubpixelMapping(const RectMapping& mapping, VPoint cells = {1, 1}) {
  // Between two zero rectangles there is no size to multiply.
  const RectMapping& sized = mapping.IsIdentity() ? kIdentityMapping : mapping;
  return RectMapping::FromRects(ScaleRect(sized.GetSourceRect(), kSubpixelScale),
                                ScaleRect(ScaleRect(sized.GetTargetRect(), cells), kSubpixelScale));
}

inline VPoint MapSubpixel(VPoint point, const RectMapping& mapping) {
  return mapping.IsIdentity() ? point : mapping.MapPoint(point, ScaleRounding::kNearest);
}

struct LineSegment {
  VPoint start;
  VPoint end;

  int64_t Rise() const { return int64_t{end.v} - start.v; }
  int64_t Run() const { return int64_t{end.h} - start.h; }
  bool IsShallow() const;  // it crosses more columns than rows
  bool IsSteep() const { return Transposed().IsShallow(); }
  LineSegment Transposed() const { return {SwapPoint(start), SwapPoint(end)}; }
  LineSegment Shifted(VPoint by) const;  // saturates

  // Moves both ends inside their cells, so that the line runs along no border between cells.
  void Nudge();

  friend bool operator==(const LineSegment&, const LineSegment&) = default;
};

// Nudges the line, and finds the cells of its ends and the first and last that lie in the clip, which holds all four of
// its sides. Answers whether there are any.
bool PrepareLineSegment(LineSegment& line, const VRect& clip, LineSegment& cells, LineSegment& clipped_cells);

// Walks a prepared line between two of its cells, from side to side of them, and records the steps that it takes in
// each row (or column). The first are added to the run at the cursor, which is left on the last run.
void StepLineRowRuns(const LineSegment& line, const LineSegment& cells, int32_t*& cursor);
void StepLineColumnRuns(const LineSegment& line, const LineSegment& cells, int32_t*& cursor);
void ReverseRuns(int32_t* runs, int32_t count);
