#include "ui/panes/slices/slice_overlay.h"

#include <array>
#include <vector>

#include "document/image_document.h"
#include "imaging/core/image/image.h"
#include "ui/panes/pane_view.h"
#include "ui/panes/slices/slice_badge.h"
#include "webdoc/slices/slice_iterator.h"

using Vireo::Slice;

namespace {

std::array<GRect, 4> SliceEdges(const GRect& rect) {
  return {{{rect.left, rect.top, rect.right, rect.top + 1},
           {rect.right - 1, rect.top, rect.right, rect.bottom},
           {rect.left, rect.bottom - 1, rect.right, rect.bottom},
           {rect.left, rect.top, rect.left + 1, rect.bottom}}};
}

class Overlay {
 public:
  Overlay(const CImageDocument& document, double zoom, const QuadPixels& pixels)
      : document_(document), zoom_(zoom), pixels_(pixels) {}

  // From back to front: what belongs to the user lies over what is automatic, and what is selected over all.
  void Draw() const {
    const std::vector<Cell> cells = ListVisibleCells();
    for (const Cell& cell : cells) DrawScreen(cell);
    for (const Cell& cell : cells) {
      if (!cell.slice.IsAutomatic()) continue;
      DrawBadge(cell);
      FramePatternRect(pixels_, cell.outline, GetBrokenLine());
    }
    for (const Cell& cell : cells) {
      if (cell.slice.IsAutomatic()) continue;
      if (!cell.is_selected) DrawBadge(cell);
      DrawEdges(cell);
    }
    for (const Cell& cell : cells)
      if (!cell.slice.IsAutomatic() && cell.is_selected) DrawBadge(cell);
    DrawSelection();
  }

 private:
  struct Cell {
    Slice slice;
    GRect outline;
    bool is_selected;
  };

  // Neighbours share the line between them: it lies on the first pixels of the right or lower one.
  GRect GetOutline(const Slice& slice) const {
    GRect rect = ScaleRect(slice.GetBounds(), zoom_);
    if (rect.right != canvas_.right) ++rect.right;
    if (rect.bottom != canvas_.bottom) ++rect.bottom;
    return rect;
  }

  bool IsSelected(const Slice& slice) const {
    return (!slice.IsNull() || is_unsliced_) && document_.IsSliceSelected(slice.GetSliceID());
  }

  std::vector<Cell> ListVisibleCells() const {
    const bool shows_automatic = AreAutoSlicesShown();
    std::vector<Cell> cells;
    for (const Slice& slice : slices_.GetAllCells()) {
      const GRect outline = GetOutline(slice);
      if (outline.Overlaps(pixels_.bounds) && (shows_automatic || !slice.IsAutomatic()))
        cells.push_back({slice, outline, IsSelected(slice)});
    }
    return cells;
  }

  ConstQuadPixels GetBrokenLine() const { return ConstQuadPixels::Packed({0, 0, 2, 2}, broken_line_.data()); }

  void DrawScreen(const Cell& cell) const {
    const ScreenTable& screen = cell.slice.IsAutomatic() ? settings_.GetAutoScreen() : settings_.GetUserScreen();
    if (cell.is_selected || settings_.IsLinesOnly() || screen[0] == 0) return;
    MapQuadRGB(pixels_.Clipped(ScaleRect(cell.slice.GetBounds(), zoom_)), screen);
  }

  void DrawBadge(const Cell& cell) const {
    if (settings_.IsLinesOnly()) return;
    DrawSliceBadge(cell.slice, slices_, cell.outline, settings_.GetBadgeSize(), settings_.GetBadgeOpacity(), pixels_);
  }

  // Solid where the cell's edge is that of its slice, broken where another slice has cut it.
  void DrawEdges(const Cell& cell) const {
    const Slice* whole = slices_.FindSlice(cell.slice.GetSliceID());
    if (!whole) return;
    const auto edges = SliceEdges(cell.outline), whole_edges = SliceEdges(GetOutline(*whole));
    for (size_t i = 0; i < edges.size(); ++i) {
      if (whole_edges[i].Contains(edges[i])) {
        FillQuadRectClipped(pixels_, edges[i], settings_.GetLineColor());
      } else {
        TilePatternRect(pixels_, edges[i], GetBrokenLine());
      }
    }
  }

  void DrawSelection() const {
    for (const Slice& slice : SliceIterator(slices_, SliceDepth::kAll, SliceMask::kNotSets))
      if (const GRect outline = GetOutline(slice); outline.Overlaps(pixels_.bounds) && IsSelected(slice))
        FrameQuadRect(pixels_, outline, settings_.GetContrastColor());
  }

  const CImageDocument& document_;
  const double zoom_;
  const QuadPixels pixels_;
  const Vireo::SliceList& slices_ = document_.GetSliceLists();
  const bool is_unsliced_ = slices_.CountSlices(SliceDepth::kSets) == 1;
  const GRect canvas_ = ScaleRect(document_.GetDocData().GetImage().GetBounds(), zoom_);
  const CSliceDisplaySettings& settings_ = CSliceDisplaySettings::Instance();
  const std::array<NativeQuad, 4> broken_line_{settings_.GetLineColor(), kWhiteQuad, kWhiteQuad,
                                               settings_.GetLineColor()};
};

}  // namespace

void DrawSliceOverlays(const CImageDocument& document, double zoom, const QuadPixels& pixels) {
  Overlay(document, zoom, pixels).Draw();
}
