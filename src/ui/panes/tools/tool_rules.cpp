/*
 * Turns presses, releases and points of a view into changes of zoom and selections of slices,
 * without changing the view itself. A step in and a step out share PlanStep, while a dragged
 * rectangle gets a zoom of its own. The resulting ZoomMove also carries two rectangles, between
 * which GetFrame interpolates.
 */
#include "ui/panes/tools/tool_rules.h"

#include <algorithm>
#include <cstdlib>

#include "foundation/regions/rect_fitting.h"
#include "imaging/geometry/zoom_ladder.h"
#include "webdoc/slices/slice_iterator.h"

namespace {

constexpr int32_t kThinnestZoomRect = 5;
constexpr int32_t kLongestClick = 4;

// One step on the ladder, as the frame of a step in: from what the larger zoom shows of the picture, to all of it.
ZoomMove PlanStep(const PaneView& view, GPoint point, double zoom) {
  const GRect shown = view.GetImageRect();
  const GPoint anchor = point.Max(shown.Origin()).Min({shown.right, shown.bottom});
  // The smaller zoom over the larger is at most 1 in both directions. Between 100 % and 200 % it
  // is 1/2, so of 400 by 300 shown pixels the part is 200 by 150.
  const GRect size = ScaleRect(GRect::FromSize(shown.Width(), shown.Height()),
                               std::min(zoom, view.GetZoom()) / std::max(zoom, view.GetZoom()));
  const GRect part = size.MovedBy(anchor - CenterOf(size)).Intersection(shown);
  return {zoom, anchor, part.IsEmpty() ? GRect{} : part, shown};
}

// The pixels of the image between two points of the view, and at least one.
GRect GetTouchedPixels(const PaneView& view, GPoint a, GPoint b) {
  const auto to_image = [&](GPoint point) {
    const GPoint scaled = view.ViewToScaled(point), pixel = view.ScaledToImage(scaled);
    return GPoint{scaled.x < 0 ? -1 : pixel.x,
                  scaled.y < 0 ? -1 : pixel.y};  // truncating would make the margin pixel 0
  };
  GRect rect = RectFromPoints(to_image(a), to_image(b));
  // A drag along one row of pixels has no height: from (10, 5) to (20, 5) it becomes 11 by 1.
  if (rect.IsEmpty()) rect = {rect.left, rect.top, rect.right + 1, rect.bottom + 1};
  return rect;
}

}  // namespace

int32_t ZoomMove::CountSteps() const {
  // Half the larger change in size, since a centred frame spreads it over two edges: from 200 to
  // 400 wide takes 100 steps.
  return std::max(std::abs(to.Width() - from.Width()), std::abs(to.Height() - from.Height())) / 2;
}

GRect ZoomMove::GetFrame(int32_t step) const {
  // At least 1, or equal sizes would divide by zero. Step 0 gives `from`, the last one `to`.
  const int32_t steps = std::max(CountSteps(), 1);
  const auto edge = [&](int32_t GRect::*side) { return from.*side + (to.*side - from.*side) * step / steps; };
  return {edge(&GRect::left), edge(&GRect::top), edge(&GRect::right), edge(&GRect::bottom)};
}

// Squares avoid a root: 4 pixels straight down is still a click (16), 3 across and 3 down is not
// (18).
bool IsClick(GPoint press, GPoint release) { return press.SquaredDistanceTo(release) <= kLongestClick * kLongestClick; }

std::optional<ZoomMove> PlanZoomIn(const PaneView& view, GPoint press, GPoint release) {
  const GRect dragged = RectFromPoints(press, release);
  if (dragged.Width() < kThinnestZoomRect || dragged.Height() < kThinnestZoomRect)
    return PlanStep(view, release, GetNextZoomIn(view.GetZoom()));
  const GRect area = view.GetArea(), rect = dragged.Intersection(area);
  if (rect.IsEmpty()) return std::nullopt;
  // The smaller ratio lets the whole rectangle fit. For 200 by 100 in a view of 800 by 600 at zoom
  // 1, that is 4 rather than 6.
  const double zoom =
      std::min(area.Width() * view.GetZoom() / rect.Width(), area.Height() * view.GetZoom() / rect.Height());
  return ZoomMove{zoom, CenterOf(rect), rect, area};
}

ZoomMove PlanZoomOut(const PaneView& view, GPoint point) {
  ZoomMove move = PlanStep(view, point, GetNextZoomOut(view.GetZoom()));
  // PlanStep's frame grows, and a step out has to shrink.
  std::swap(move.from, move.to);
  return move;
}

GPoint FindAnchorToStayAt(const PaneView& view, GPoint point, double zoom) {
  // From zoom 1 to 2 with the centre at 200, a point at 100 gives 150. Once 150 is centred, the
  // point lies twice 50 to its left, at 100 again.
  return point + (CenterOf(view.GetArea()) - point) * (view.GetZoom() / zoom);
}

std::vector<SliceID> SelectSlices(const Vireo::SliceList& slices, std::vector<SliceID> selection, const PaneView& view,
                                  GPoint press, GPoint release, bool add) {
  const GRect touched = GetTouchedPixels(view, press, release);
  // A null slice can be selected only while it is the sole slice.
  const bool has_several = slices.CountSlices(SliceDepth::kAll) > 1;
  if (!add) selection.clear();
  for (const Vireo::Slice& slice : SliceIterator(slices, SliceDepth::kAll, SliceMask::kNotSets)) {
    const bool is_selectable =
        !(slice.IsNull() && has_several) && slice.GetType() != ESliceType::kTable && slice.IsVisible();
    if (!is_selectable || !slice.GetBounds().Overlaps(touched)) continue;
    // Toggles: a slice that was selected is erased, another is appended. Without `add` the list
    // started empty.
    if (std::erase(selection, slice.GetSliceID()) == 0) selection.push_back(slice.GetSliceID());
    // A click ends at the first hit, so it relies on the iterator starting at the front.
    if (IsClick(press, release)) break;
  }
  return selection;
}
