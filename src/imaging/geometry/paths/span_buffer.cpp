/*
 * Keeps, for each row of samples in a band, a sorted list of the columns where inside and outside
 * change. Edges first leave raw crossings with their direction; `Resolve` turns these into spans
 * by the fill rule, combines them with the spans from before and drops the crossings. Several
 * shapes can thus be combined one after another, with a `Resolve` after the edges of each.
 * `RenderCoverage` reads only the spans, so edges not yet resolved don't show.
 */
#include "imaging/geometry/paths/span_buffer.h"

#include <algorithm>
#include <utility>

#include "foundation/exceptions.h"

namespace {

// A whole number and the rest that is left over, which isn't negative.
std::pair<int64_t, int64_t> DivideDown(Wide128 dividend, int64_t divisor) {
  // C++ rounds a quotient toward zero, so a negative rest is moved up: -7 by 2 gives -4 and rest
  // 1. The divisor must be positive.
  const auto rest = int64_t(dividend % divisor);
  return {int64_t(dividend / divisor) - (rest < 0), rest < 0 ? rest + divisor : rest};
}

// Where the fill rule changes between outside and inside. Two changes at one place are none.
void ApplyFillRule(std::vector<uint32_t>& crossings, bool non_zero_winding, std::vector<int32_t>& spans) {
  std::sort(crossings.begin(), crossings.end());
  spans.clear();
  int32_t winding = 0;
  for (const uint32_t crossing : crossings) {
    // The lowest bit of a crossing is its direction, the others are its column. Going down at 2
    // and 4 and up at 6 and 8, the winding runs 1, 2, 1, 0: non-zero gives the span 2 to 8,
    // even-odd gives 2 to 4 and 6 to 8.
    const int32_t before = std::exchange(winding, winding + (crossing % 2 != 0 ? 1 : -1));
    if (non_zero_winding && before != 0 && winding != 0) continue;
    const auto x = int32_t(crossing / 2);
    !spans.empty() && spans.back() == x ? spans.pop_back() : spans.push_back(x);
  }
}

bool Combine(PathOperation operation, bool in_old, bool in_new) {
  switch (operation) {
    case PathOperation::kUnion:
      return in_old || in_new;
    case PathOperation::kSubtract:
      return in_old && !in_new;
    case PathOperation::kIntersect:
      return in_old && in_new;
    case PathOperation::kXor:
      return in_old != in_new;
  }
  return in_old;
}

void CombineSpans(PathOperation operation, std::span<const int32_t> old_spans, std::span<const int32_t> new_spans,
                  std::vector<int32_t>& result) {
  result.clear();
  const auto at = [](std::span<const int32_t> spans, size_t i) { return i < spans.size() ? spans[i] : INT64_MAX; };
  for (size_t i = 0, j = 0; i < old_spans.size() || j < new_spans.size();) {
    // An odd index means that the place lies inside that list's span. The union of {2, 6} and {4,
    // 9} changes at 2 and 9 only, as one of the two covers all between.
    const int64_t x = std::min(at(old_spans, i), at(new_spans, j));
    i += at(old_spans, i) == x;
    j += at(new_spans, j) == x;
    if (Combine(operation, i % 2 != 0, j % 2 != 0) != (result.size() % 2 != 0)) result.push_back(int32_t(x));
  }
}

void AddSpanCoverage(uint8_t* row, int32_t start, int32_t end, int32_t samples) {
  const int32_t first = start / samples, last = end / samples;
  // May wrap below zero for a moment; the additions that follow bring it back. With 17 samples, 20
  // to 40 takes 3 from pixel 1, adds 17 to it and adds 6 to pixel 2: 14 + 6 = 20.
  row[first] = uint8_t(row[first] - start % samples);
  for (int32_t x = first; x < last; ++x) row[x] = uint8_t(row[x] + samples);
  // A span that ends at the right border has `last` one past the row, which must not be touched.
  if (end % samples != 0) row[last] = uint8_t(row[last] + end % samples);
}

}  // namespace

SpanBuffer::SpanBuffer(const VRect& pixels, const RectMapping& mapping, VPoint samples)
    : band_(ScaleRect(pixels, samples)), samples_(samples), mapping_(ToSubpixelMapping(mapping, samples)) {
  NanoTrellis::Require(samples.v >= 1 && samples.h >= 1);
  if (!band_.IsEmpty()) rows_.resize(size_t(band_.Height()));
}

// Each row gets the column in which the cell walk leaves it for the row below. The columns are stepped from row to row
// on the whole edge and only then limited to the band, so that no clipping rounds them.
void SpanBuffer::AddEdge(LineSegment edge) {
  const bool is_shallow = edge.IsShallow();
  edge = edge.Shifted({kSubpixels / 2, kSubpixels / 2});  // a cell is centred on its sample
  edge.Nudge();
  // Through the corner of a cell a shallow walk steps sideways first, a steep one last.
  const bool ties_go_left = is_shallow != (edge.Run() > 0);
  const bool runs_down = edge.Rise() > 0;
  if (!runs_down) std::swap(edge.start, edge.end);
  const int32_t top = std::max(CellOf(edge.start).v, band_.top), bottom = std::min(CellOf(edge.end).v, band_.bottom);
  // A level edge stops here, so the divisor below is never zero.
  if (top >= bottom || rows_.empty()) return;

  const int64_t divisor = edge.Rise() * kSubpixels, to_border = (int64_t{top} + 1) * kSubpixels - edge.start.v;
  // The column at the lower border of row `top`, found directly even if the edge starts far above
  // the band. Taking 1 off the dividend matters only when the edge meets a cell's corner exactly.
  auto [column, rest] =
      DivideDown(Wide128{to_border} * edge.Run() + Wide128{edge.start.h} * edge.Rise() - ties_go_left, divisor);
  const auto [step, step_rest] = DivideDown(edge.Run() * kSubpixels, divisor);
  for (int32_t row = top; row < bottom; ++row) {
    // Crossings beside the band are moved to its border and not dropped, or the winding of the
    // samples to their right would be wrong.
    const auto x = uint32_t(std::clamp<int64_t>(column - band_.left, 0, band_.Width()));
    rows_[size_t(row - band_.top)].crossings.push_back(2 * x + runs_down);
    column += step;
    rest += step_rest;
    // Both rests are below the divisor, so one carry is enough. A run of 3 on a rise of 2 steps by
    // 1 with half a divisor left, and every second row gains one more column.
    if (rest >= divisor) {
      rest -= divisor;
      ++column;
    }
  }
}

void SpanBuffer::AddPolygonEdges(std::span<const VPoint> points, bool map) {
  const RectMapping& mapping = map ? mapping_ : kIdentityMapping;
  // Joins neighbours only. An outline is closed only if its last point repeats the first.
  for (size_t i = 1; i < points.size(); ++i)
    AddEdge({MapSubpixel(points[i - 1], mapping), MapSubpixel(points[i], mapping)});
}

void SpanBuffer::AddPolygonEdgesFloat(std::span<const FloatPoint> points) {
  for (size_t i = 1; i < points.size(); ++i)
    AddPolygonEdges(std::array{ToSubpixel(points[i - 1]), ToSubpixel(points[i])}, true);
}

void SpanBuffer::AddCubicEdges(const Cubic& curve) {
  // The curve is mapped before it is flattened, so its points must not be mapped again.
  FlattenCubicToCallback(band_, ToSubpixel(curve, mapping_),
                         [this](std::span<const VPoint> points) { AddPolygonEdges(points, false); });
}

void SpanBuffer::Resolve(PathOperation operation, bool non_zero_winding) {
  std::vector<int32_t> enclosed, combined;
  for (Row& row : rows_) {
    // Without crossings the new shape is empty in this row, which changes the old spans only when
    // intersecting.
    if (row.crossings.empty() && operation != PathOperation::kIntersect) continue;
    ApplyFillRule(row.crossings, non_zero_winding, enclosed);
    CombineSpans(operation, row.spans, enclosed, combined);
    row.spans.swap(combined);
    row.crossings.clear();
  }
}

void SpanBuffer::FillRows() {
  for (Row& row : rows_) row = {{0, band_.Width()}, {}};
}

void SpanBuffer::RenderCoverage(uint8_t* output, const VRect& pixels, ptrdiff_t row_bytes) const {
  const VRect window = ScaleRect(pixels, samples_), common = window.Intersection(band_);
  if (common.IsEmpty()) return;
  const auto in_window = [&](int64_t x) {
    return int32_t(std::clamp<int64_t>(x + band_.left - window.left, 0, window.Width()));
  };
  for (int32_t y = common.top; y < common.bottom; ++y) {
    // All `samples_.v` rows of a pixel add to the same output row.
    uint8_t* row = output + (y - window.top) / samples_.v * row_bytes;
    const std::span<const int32_t> spans = GetSpans(y);
    for (size_t i = 0; i + 1 < spans.size(); i += 2) {
      const int32_t start = in_window(spans[i]), end = in_window(spans[i + 1]);
      // An empty span at the right border would reach past the row.
      if (start < end) AddSpanCoverage(row, start, end, samples_.h);
    }
  }
}
