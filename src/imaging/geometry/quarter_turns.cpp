/*
 * Turns points, rectangles and sizes by splitting an angle into mirrors and a transposition, which
 * need no sine or cosine, and a small rest. NormalizeQuarterTurns makes the split that the Rotated
 * functions build on. RotatedBounds joins the rounded corner from RotatedTopLeft with the size
 * from RotatedSize, so a turned rectangle's size doesn't depend on where it lies.
 */
#include "imaging/geometry/quarter_turns.h"

#include <cmath>
#include <utility>

#include "imaging/suites/support_error.h"

FloatPoint OrientPoint(FloatPoint point, const FloatRect& frame, FloatPoint origin, Orientation orientation) {
  const double v = orientation.mirror_v ? frame.bottom - point.v : point.v - frame.top;
  const double h = orientation.mirror_h ? frame.right - point.h : point.h - frame.left;
  return origin + (orientation.transpose ? FloatPoint{h, v} : FloatPoint{v, h});
}

VRect OrientRect(const VRect& rect, const VRect& frame, VPoint origin, Orientation orientation) {
  Quad corners = RectToQuad(FloatRect::From(rect));
  for (FloatPoint& corner : corners)
    corner = OrientPoint(corner, FloatRect::From(frame), FloatPoint::From(origin), orientation);
  const VRect oriented = QuadBounds(corners).GetEnclosingVRect();
  // An orientation keeps the area, so a smaller one shows that the result did not fit.
  if (oriented.Area() < rect.Area()) ThrowVDSupportError(SupportError::kResultTooBig);
  return oriented;
}

Quad ReorderQuadCorners(Quad quad, Orientation orientation) {
  // Corners run around the quad from the top left, so a horizontal mirror exchanges neighbours,
  // and a transposition leaves 0 and 2 in place.
  if (orientation.mirror_h) quad = {quad[1], quad[0], quad[3], quad[2]};
  if (orientation.mirror_v) quad = {quad[3], quad[2], quad[1], quad[0]};
  if (orientation.transpose) std::swap(quad[1], quad[3]);
  return quad;
}

// Brings the angle above -18000 and up to 18000, then takes off the nearest quarter turns. So
// 27000 becomes -9000, which is mirror_h with transpose and rest 0; 10000 gives mirror_v with
// transpose and rest 1000.
QuarterTurns NormalizeQuarterTurns(int32_t angle) {
  constexpr int32_t kEighth = kQuarterTurn / 2, kHalf = 2 * kQuarterTurn, kWhole = 4 * kQuarterTurn;
  angle %= kWhole;
  if (angle > kHalf) angle -= kWhole;
  if (angle <= -kHalf) angle += kWhole;
  if (std::abs(angle) > kHalf - kEighth)
    return {{.mirror_h = true, .mirror_v = true}, angle > 0 ? angle - kHalf : angle + kHalf};
  if (angle > kEighth) return {{.mirror_v = true, .transpose = true}, angle - kQuarterTurn};
  if (angle < -kEighth) return {{.mirror_h = true, .transpose = true}, angle + kQuarterTurn};
  return {{}, angle};
}

VPoint RotatedSize(VPoint size, int32_t angle) {
  const QuarterTurns turns = NormalizeQuarterTurns(angle);
  if (turns.orientation.transpose) size = SwapPoint(size);
  if (turns.rest == 0) return size;
  const double radians = HundredthsToRadians(std::abs(turns.rest)), c = std::cos(radians), s = std::sin(radians);
  // The box around the turned rectangle: a 100 x 100 square at 4500 needs 141.42 and gets 142.
  const FloatRect result{0, 0, std::floor(size.v * c + size.h * s) + 1, std::floor(size.h * c + size.v * s) + 1};
  if (QuadTooBig(result)) ThrowVDSupportError(SupportError::kResultTooBig);
  return result.GetEnclosingVRect().GetSize();
}

FloatPoint RotatedCenter(const FloatRect& reference, int32_t angle) {
  const QuarterTurns turns = NormalizeQuarterTurns(angle);
  const FloatPoint center = QuadCenter(RectToQuad(reference));
  if (turns.rest != 0 || !turns.orientation.transpose) return center;
  // With whole coordinates this is half a pixel if height and width differ by an odd number, else
  // 0. It brings the turned corners back onto whole pixels.
  const double exact = (reference.Height() - reference.Width()) / 2, shift = RoundToLong(exact) - exact;
  return center + FloatPoint{shift, -shift};
}

FloatPoint RotatedTopLeft(const VRect& rect, const FloatRect& reference, int32_t angle) {
  const QuarterTurns turns = NormalizeQuarterTurns(angle);
  const FloatPoint center = QuadCenter(RectToQuad(reference)), new_center = RotatedCenter(reference, angle);
  const FloatMatrix rest = FloatMatrix::MakeRotation(HundredthsToRadians(turns.rest));
  Quad corners = RectToQuad(FloatRect::From(rect));
  // With an empty frame at zero, mirrors are mere changes of sign around the centre.
  for (FloatPoint& corner : corners)
    corner = new_center + rest.Map(OrientPoint(corner - center, {}, {}, turns.orientation));
  const FloatRect bounds = QuadBounds(corners);
  return {bounds.top, bounds.left};
}

VRect RotatedBounds(const VRect& rect, const FloatRect& reference, int32_t angle) {
  const FloatPoint exact = RotatedTopLeft(rect, reference, angle);
  const VPoint corner{RoundToLong(exact.v), RoundToLong(exact.h)}, size = RotatedSize(rect.GetSize(), angle);
  const VRect bounds = VRect::FromCorners(corner, corner + size);
  if (bounds.GetSize() != size) ThrowVDSupportError(SupportError::kResultTooBig);  // beyond the last coordinate
  return bounds;
}
