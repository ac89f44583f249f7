/*
 * Renders shapes into 8-bit masks by splitting the area at the shape's mapped bounds: pieces
 * outside get one constant value, and only the piece inside is handed to the shape. A polygon goes
 * through that piece in bands, collects its edges in a span buffer, counts the sub-samples inside
 * for each pixel and turns the counts into coverage with a table. Each step of progress that is
 * opened has to be closed by a `PopSubRange` before the next.
 */
#include "imaging/geometry/paths/shape.h"

#include <algorithm>
#include <array>
#include <vector>

#include "imaging/geometry/paths/path_mask.h"
#include "imaging/geometry/paths/span_buffer.h"
#include "imaging/geometry/rect_pieces.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/progress_steps.h"
#include "imaging/suites/selection/selection_suite.h"

namespace {

// Rows of samples cost the span buffer memory and crossings, columns don't, so there are more
// across than down. The 85 samples of a pixel fit into a byte.
constexpr VPoint kSmoothSamples{.v = 5, .h = 17};
constexpr int32_t kBandRows = 256;  // whose crossings are held at one time

template <class Entry>
constexpr std::array<uint8_t, 256> MakeTable(Entry entry) {
  std::array<uint8_t, 256> table{};
  for (int i = 0; i < 256; ++i) table[size_t(i)] = uint8_t(std::min(entry(i), 255));
  return table;
}

// Rounds to the nearest share of 255. With 85 samples each counts for 3, so 40 give 120 and 85
// give 255; with one sample the result is 0 or 255.
template <int kSamples>
constexpr auto kCoverageTable = MakeTable([](int count) { return (255 * count + kSamples / 2) / kSamples; });
constexpr auto kEllipseThresholdTable = MakeTable([](int coverage) { return coverage < 128 ? 0 : 255; });

}  // namespace

void MaskTile::Fill(uint8_t value) const {
  MemorySuite::FillRect(pixels, rect.Height(), rect.Width(), row_bytes, value);
}

void MaskTile::MapThrough(const uint8_t table[256]) const {
  MemorySuite::LookupRect(pixels, pixels, rect.Height(), rect.Width(), row_bytes, row_bytes, table);
}

void VDEllipse::RenderTile(const MaskTile& tile, const RectMapping&, const VRect& mapped_bounds, bool antialias) const {
  // Where the tile starts within the whole ellipse, so that a tile shows its own part of it.
  const VPoint offset = tile.rect.TopLeft() - mapped_bounds.TopLeft();
  SelectionSuite::EllipseMask8(tile.pixels, tile.rect.Height(), tile.rect.Width(), tile.row_bytes,
                               mapped_bounds.Height(), mapped_bounds.Width(), offset.v, offset.h);
  if (!antialias) tile.MapThrough(kEllipseThresholdTable.data());
}

void VDPolygon::RenderTile(const MaskTile& tile, const RectMapping& mapping, const VRect&, bool antialias) const {
  for (int32_t done = 0; done < tile.rect.Height();) {
    VRect rows = tile.rect;
    rows.top += done;
    // The height is already that of the rows left, as `top` has moved: 600 rows go in bands of
    // 256, 256 and 88. The loop ends only because the step below advances `done`, so the band must
    // be worked out before it.
    rows.bottom = rows.top + std::min(kBandRows, rows.Height());
    VDProgressScope::StepCurrentByHeight(rows, done, tile.rect.Height());
    const MaskTile band = tile.GetPart(rows);
    RenderSampleCounts(band, mapping, antialias ? kSmoothSamples : VPoint{1, 1});
    band.MapThrough((antialias ? kCoverageTable<kSmoothSamples.v * kSmoothSamples.h> : kCoverageTable<1>).data());
    VDProgressScope::PopSubRange();
  }
}

void VDPolygon::RenderSampleCounts(const MaskTile& tile, const RectMapping& mapping, VPoint samples) const {
  // `RenderCoverage` adds to the pixels, so they have to start at zero.
  tile.Fill(0);
  RectMapping to_shape = mapping;
  to_shape.Invert();
  SpanBuffer buffer(tile.rect, mapping, samples);
  // `AddFill` wants its area in the shape's coordinates, hence the inverse mapping. Rounding
  // outward and the margin of 1 keep edges at the rim of the tile in it.
  AddFill(buffer, OutsetRect(to_shape.MapRect(tile.rect, RectRounding::kOuter), 1));
  buffer.Resolve(PathOperation::kUnion, non_zero_winding_);
  buffer.RenderCoverage(tile.pixels, tile.rect, tile.row_bytes);
}

void VDPolygon::DrawOutline(PathMask& mask, const VRect& area) const {
  // Scratch memory for `AddOutline`, sized by the longer side of the whole mask even if the band
  // is smaller.
  std::vector<int32_t> runs(size_t(std::max(mask.GetBounds().Height(), mask.GetBounds().Width())) + 1);
  AddOutline(mask, mask.GetBounds().Intersection(area), runs.data());
}

VRect GetMappedShapeBounds(const VDShape& shape, const RectMapping& mapping) {
  return mapping.MapRect(GetPathBoundsRect(shape), RectRounding::kOuter);
}

VRect GetPaddedMappedShapeBounds(const VDShape& shape, const RectMapping& mapping) {
  // Padding comes after mapping, so it is counted in pixels at any scale.
  return shape.PadPixelBounds(GetMappedShapeBounds(shape, mapping));
}

void VisitShapePieces(const VRect& area, const VRect& shape_bounds,
                      const std::function<void(const VRect& piece, bool is_inside)>& visit) {
  constexpr int64_t kCostInside = 3;
  if (area.IsEmpty()) return;
  const VRect clip = area.Intersection(shape_bounds);
  if (clip.IsEmpty()) return visit(area, false);
  // Pixels inside weigh 3 and the others 1. For an area of 100 with 40 inside, the total is 100 +
  // 2 * 40 = 180, which is 60 + 3 * 40.
  const int64_t total = area.Area() + (kCostInside - 1) * clip.Area();
  int64_t done = 0;
  RectSplitIterator pieces(area, clip);
  VRect piece;
  for (bool is_inside; pieces.Next(piece, is_inside);) {
    VDProgressScope::UpdateCurrent();
    VDProgressScope::StepCurrentByCount(piece.Area() * (is_inside ? kCostInside : 1), done, total);
    visit(piece, is_inside);
    VDProgressScope::PopSubRange();
  }
}

void RenderShapeIntoBuffer(const VDShape& shape, uint8_t* destination, const VRect& area, ptrdiff_t row_bytes,
                           const RectMapping& mapping, bool antialias) {
  const VRect bounds = GetMappedShapeBounds(shape, mapping);
  const uint8_t outside = shape.GetBounds().GetOutsideValue();
  const MaskTile whole{destination, area, row_bytes};
  VisitShapePieces(area, bounds, [&](const VRect& piece, bool is_inside) {
    is_inside ? shape.RenderTile(whole.GetPart(piece), mapping, bounds, antialias) : whole.GetPart(piece).Fill(outside);
  });
}
