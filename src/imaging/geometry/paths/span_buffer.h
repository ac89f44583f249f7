#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "imaging/geometry/cell_walk.h"
#include "imaging/geometry/paths/bezier.h"

// How an area joins what is there already.
enum class PathOperation : uint32_t { kUnion, kSubtract, kIntersect, kXor };

// An area inside a band of pixels, as spans of sub-samples. Outlines are added edge by edge, then resolved into the
// area. What a sub-sample gets doesn't depend on the band that it lies in, and the work grows with the rows that the
// edges cross.
class SpanBuffer {
 public:
  SpanBuffer() = default;
  // `mapping` takes outlines to pixels; a pixel has `samples` sub-samples, 255 at most.
  SpanBuffer(const VRect& pixels, const RectMapping& mapping, VPoint samples);

  // Edges from each point to the next; nothing closes the outline.
  void AddPolygonEdges(std::span<const VPoint> subpixel_points, bool map);
  void AddPolygonEdgesFloat(std::span<const FloatPoint> points);
  void AddCubicEdges(const Cubic& curve);

  // Joins what the edges enclose to the area, and forgets them.
  void Resolve(PathOperation operation, bool non_zero_winding);
  void FillRows();  // the whole band becomes the area

  // Adds to each pixel how many of its sub-samples lie in the area.
  void RenderCoverage(uint8_t* output, const VRect& pixels, ptrdiff_t row_bytes) const;

  // Both count in sub-samples. Spans are pairs of start and end, counted from the band's left.
  const VRect& GetBand() const { return band_; }
  std::span<const int32_t> GetSpans(int32_t row) const { return rows_[size_t(row - band_.top)].spans; }

 private:
  struct Row {
    std::vector<int32_t> spans;
    std::vector<uint32_t> crossings;  // twice the column, plus 1 for an edge that runs down
  };

  void AddEdge(LineSegment edge);

  VRect band_;
  VPoint samples_{1, 1};
  RectMapping mapping_;  // from 1/32 pixels of outlines to 1/32 sub-samples
  std::vector<Row> rows_;
};

// The bytes that a band takes whose rows have so many entries each.
constexpr int64_t SpanBufferSize(int64_t rows, int64_t entries, int64_t vertical_samples) {
  return (rows * vertical_samples + 1) * (entries + 2) * 4 + 60;
}
