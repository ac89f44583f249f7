/*
 * Draws lines by turning them into runs of pixels in the caller's scratch memory and painting
 * those runs into the mask. `FramePolygon` maps the points and gathers consecutive segments into a
 * `Chain` while their direction allows; a finished chain paints its runs and zeroes them, so that
 * the next can start at the same memory. Curves are flattened and take the same path.
 */
#include "imaging/geometry/paths/path_outline.h"

#include <algorithm>
#include <cstdlib>
#include <optional>
#include <vector>

namespace {

constexpr int32_t kHalfPixel = kSubpixels / 2;

// Segments that go on in one direction and are drawn as one walk, so that their joints leave no gaps and no clumps.
class Chain {
 public:
  Chain(const VRect& clip, const LineSegment& first, int32_t* runs)
      : clip_(clip), is_shallow_(first.IsShallow()), runs_(runs), cursor_(runs) {
    // A walk leaves out its far end, so it may reach one cell further along its main axis.
    --(is_shallow_ ? clip_.bottom : clip_.right);
  }

  // A segment without rise or run agrees with either direction on that axis, as does a chain that
  // has not yet moved there.
  bool GoesOnWith(const LineSegment& segment) const {
    return !(is_shallow_ ? segment.IsSteep() : segment.IsShallow()) && direction_.v * segment.Rise() >= 0 &&
           direction_.h * segment.Run() >= 0;
  }

  void Add(const LineSegment& segment) {
    if (segment.Rise() != 0) direction_.v = segment.Rise() > 0 ? 1 : -1;
    if (segment.Run() != 0) direction_.h = segment.Run() > 0 ? 1 : -1;
    LineSegment line = segment.Shifted(is_shallow_ ? VPoint{.h = kHalfPixel} : VPoint{.v = kHalfPixel}), whole, visible;
    if (!PrepareLineSegment(line, clip_, whole, visible)) return;
    (is_shallow_ ? StepLineRowRuns : StepLineColumnRuns)(line, visible, cursor_);
    cells_ = {cells_ ? cells_->start : visible.start, visible.end};
  }

  void Draw(PathMask& mask) {
    if (cells_) (is_shallow_ ? DrawRowRuns : DrawColumnRuns)(mask, *cells_, runs_);
    // Clears the run at the cursor as well, since it may be partly filled; the next chain adds to
    // what it finds.
    std::fill(runs_, cursor_ + 1, 0);
  }

 private:
  VRect clip_;
  bool is_shallow_;
  VPoint direction_;
  std::optional<LineSegment> cells_;
  int32_t* runs_;
  int32_t* cursor_;
};

LineSegment FromLeftEnd(const LineSegment& cells, int32_t* runs, int64_t count) {
  if (cells.Run() >= 0) return cells;
  ReverseRuns(runs, int32_t(count));
  return {cells.end, cells.start};
}

}  // namespace

// From row 0, column 0 to row 2, column 9, runs of 3, 4 and 2 set columns 0 to 2, 3 to 6 and 7 to
// 8. The right end, column 9, is left out whichever way the walk went.
void DrawRowRuns(PathMask& mask, const LineSegment& cells, int32_t* runs) {
  if (cells.Run() == 0) return;
  const int64_t count = std::abs(cells.Rise()) + 1;
  const LineSegment walk = FromLeftEnd(cells, runs, count);
  VPoint at = walk.start;
  for (const int32_t run : std::span(runs, size_t(count))) {
    mask.SetRect({at.v, at.h, at.v + 1, at.h + run});
    at = at + VPoint{walk.Rise() < 0 ? -1 : 1, run};
  }
}

void DrawColumnRuns(PathMask& mask, const LineSegment& cells, int32_t* runs) {
  if (cells.Rise() == 0) return;
  const int64_t count = std::abs(cells.Run()) + 1;
  const LineSegment walk = FromLeftEnd(cells, runs, count);
  VPoint at = walk.start;
  for (const int32_t run : std::span(runs, size_t(count))) {
    const VPoint next = at + VPoint{walk.Rise() < 0 ? -run : run, 1};
    // Going up from row 5, a run of 3 sets rows 2 to 4, so here it is the lower end that is left
    // out.
    mask.SetRect({std::min(at.v, next.v), at.h, std::max(at.v, next.v), next.h});
    at = next;
  }
}

void PlotPointDiamond(const VRect& clip, PathMask& mask, VPoint point) {
  // With 32 subpixels a pixel, offsets 8 and 12 lie 8 + 4 = 12 from the centre, within 16, and set
  // the pixel; offsets 2 and 4 give 14 + 12 = 26 and do not.
  const auto off_center = [](int32_t coordinate) { return std::abs(kHalfPixel - (coordinate & (kSubpixels - 1))); };
  const VPoint pixel = CellOf(point);
  if (clip.TopLeft() <= pixel && pixel < clip.BottomRight() && off_center(point.v) + off_center(point.h) <= kHalfPixel)
    mask.PutPixel(pixel, true);
}

void FramePolygon(PathMask& mask, const VRect& clip, std::span<const VPoint> points, bool map, int32_t* runs) {
  const VRect area = clip.Intersection(mask.GetBounds());
  if (points.empty() || area.IsEmpty()) return;
  const RectMapping& mapping = map ? mask.GetSubpixelMapping() : kIdentityMapping;
  std::optional<Chain> chain;
  VPoint last = MapSubpixel(points[0], mapping);
  const auto end_chain = [&] {
    if (chain) chain->Draw(mask);
    PlotPointDiamond(area, mask, last);
  };
  for (const VPoint point : points) {
    const LineSegment segment{last, MapSubpixel(point, mapping)};
    if (segment.start == segment.end) continue;
    if (!chain || !chain->GoesOnWith(segment)) {
      // Plots the point where the old chain ends and the new one starts, which covers the end that
      // either walk leaves out. Before the first chain it plots the first point alone.
      end_chain();
      chain.emplace(area, segment, runs);
    }
    chain->Add(segment);
    last = segment.end;
  }
  end_chain();
}

void FramePolygonFloat(PathMask& mask, const VRect& clip, std::span<const FloatPoint> points, int32_t* runs) {
  std::vector<VPoint> subpixel_points;
  for (const FloatPoint point : points) subpixel_points.push_back(ToSubpixel(point));
  FramePolygon(mask, clip, subpixel_points, true, runs);
}

void FrameCubic(PathMask& mask, const VRect& clip, const Cubic& curve, int32_t* runs) {
  const VRect area = clip.Intersection(mask.GetBounds());
  if (area.IsEmpty()) return;
  // The curve is already in the mask's subpixels, so `map` is false; mapping its points again
  // would displace them.
  FlattenCubicToCallback(area, ToSubpixel(curve, mask.GetSubpixelMapping()),
                         [&](std::span<const VPoint> points) { FramePolygon(mask, area, points, false, runs); });
}
