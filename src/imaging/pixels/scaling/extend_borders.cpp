#include "imaging/pixels/scaling/extend_borders.h"

#include "imaging/geometry/rect_pieces.h"
#include "imaging/pixels/scaling/line_bands.h"
#include "imaging/suites/progress_steps.h"

void ExtendOutward(PixelPlane& plane, const VRect& inner, const VRect& band) {
  if (inner.IsEmpty() || band.IsEmpty()) return;
  constexpr VPoint kOne{1, 1};
  const VRect pixels = VRect::FromCorners(inner.TopLeft(), inner.BottomRight() - kOne);
  VPoint first = band.TopLeft(), last = band.BottomRight() - kOne;
  first.Pin(pixels);
  last.Pin(pixels);
  const CountedBlockRef edge = MakeZeroPlane(VRect::FromCorners(first, last + kOne));
  CopyPlane(*edge, plane);
  WritePlanePixels(plane, band, ReadBand(*edge->channel, band, false, kExtendEdges).data(), band.Width());
}

void ExtendBorders(PixelPlane& plane, const VRect& inner, const VRect& outer) {
  const int64_t total = outer.Area() - outer.Intersection(inner).Area();
  int64_t done = 0;
  RectDifferenceIterator strips(inner, outer);
  for (VRect strip; strips.Next(strip);) {
    VDProgressScope::StepCurrentByArea(strip, done, total);
    ExtendOutward(plane, inner, strip);
    VDProgressScope::PopSubRange();
  }
}

void ExtendSide(PixelPlane& plane, const VRect& inner, const VRect& outer, Side side) {
  if (side > Side::kRight) return;
  const bool repeats_rows = side == Side::kAbove || side == Side::kBelow,
             is_before = side == Side::kAbove || side == Side::kLeft;
  const VRect in = AsRows(inner, repeats_rows), out = AsRows(outer, repeats_rows);
  const VRect band{is_before ? out.top : in.bottom, in.left + 1, is_before ? in.top : out.bottom, in.right - 1};
  ExtendOutward(plane, inner, AsRows(band, repeats_rows));
}
