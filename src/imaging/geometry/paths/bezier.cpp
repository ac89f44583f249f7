/*
 * Turns cubic Bezier curves in 1/32 pixels into polylines. A curve is cut where it turns
 * vertically, the pieces are cut where they turn horizontally, and each monotone piece is then
 * halved until it is flat, outside the clip or at the depth limit. The recursion shares one output
 * cursor and advances it, so the points come in the order of the curve.
 */
#include "imaging/geometry/paths/bezier.h"

#include <algorithm>
#include <cstdlib>

#include "imaging/geometry/cell_walk.h"

namespace {

// Six halvings give at most 64 pieces, and at the last level each writes two points: 128 in all,
// which is kMaxFlattenedPoints. One level more would double the room that callers must provide.
constexpr int kMaxFlatteningDepth = 7;

int64_t CrossMagnitude(VPoint a, VPoint b) {
  return Saturate<int32_t>(std::abs(int64_t{a.v} * b.h - int64_t{a.h} * b.v));
}

// Whether the control points lie within about a cell of the chord.
bool IsFlat(const SubpixelCubic& piece) {
  const VPoint start = CellOf(piece[0]), end = CellOf(piece[3]), chord = end - start;
  const int64_t rows = std::abs(chord.v), columns = std::abs(chord.h);
  // The cross product divided by the chord's length is the distance from the chord. The length is
  // estimated as the longer side plus half the shorter, 5 for a chord of 3 by 4. A chord within
  // one cell compares 0 with 0 and counts as flat.
  const int64_t length = std::max(rows, columns) + std::min(rows, columns) / 2;
  return CrossMagnitude(CellOf(piece[1]) - start, chord) <= length &&
         CrossMagnitude(CellOf(piece[2]) - end, chord) <= length;
}

// The control points count: a piece may hide a turn that the search for roots has missed.
bool LiesOutside(const SubpixelCubic& piece, const VRect& clip) {
  VRect box = VRect::FromCorners(piece[0], piece[0]);
  for (const VPoint point : piece) box = box.Union(VRect::FromCorners(point, point));
  return box.bottom < clip.top || box.top > clip.bottom || box.right < clip.left || box.left > clip.right;
}

VPoint WeightedMean(const SubpixelCubic& piece, const std::array<int64_t, 4>& weights) {
  int64_t v = 0, h = 0, total = 0;
  for (size_t i = 0; i < piece.size(); ++i) {
    v += weights[i] * piece[i].v;
    h += weights[i] * piece[i].h;
    total += weights[i];
  }
  return {int32_t((v + total / 2) / total), int32_t((h + total / 2) / total)};
}

void Subdivide(const SubpixelCubic& piece, const VRect& clip, int depth, VPoint*& cursor) {
  // A piece that is cut short still writes its end, so the polyline stays connected.
  if (LiesOutside(piece, clip) || IsFlat(piece)) {
    *cursor++ = piece[3];
    return;
  }
  const VPoint middle = WeightedMean(piece, {1, 3, 3, 1});
  if (--depth == 0) {
    *cursor++ = middle;
    *cursor++ = piece[3];
    return;
  }
  // Every new point is computed from the four given ones and so is rounded only once. The first
  // half must go first to keep the points in order.
  Subdivide({piece[0], WeightedMean(piece, {1, 1, 0, 0}), WeightedMean(piece, {1, 2, 1, 0}), middle}, clip, depth,
            cursor);
  Subdivide({middle, WeightedMean(piece, {0, 1, 2, 1}), WeightedMean(piece, {0, 0, 1, 1}), piece[3]}, clip, depth,
            cursor);
}

}  // namespace

FloatPoint EvaluateBezier(const Cubic& curve, double t) {
  const double s = 1 - t;
  return curve[0] * (s * s * s) + curve[1] * (3 * t * s * s) + curve[2] * (3 * t * t * s) + curve[3] * (t * t * t);
}

SubpixelCubic ToSubpixel(const Cubic& curve, const RectMapping& subpixel_mapping) {
  SubpixelCubic result;
  for (size_t i = 0; i < curve.size(); ++i) result[i] = MapSubpixel(ToSubpixel(curve[i]), subpixel_mapping);
  return result;
}

std::array<SubpixelCubic, 2> SplitAtFraction(const SubpixelCubic& curve, Fract t) {
  const auto between = [t](VPoint a, VPoint b) { return VPoint{LerpFract(a.v, b.v, t), LerpFract(a.h, b.h, t)}; };
  const VPoint first = between(curve[0], curve[1]), middle = between(curve[1], curve[2]);
  const VPoint last = between(curve[2], curve[3]);
  // Both halves hold the same rounded `cut`, so no gap opens between them.
  const VPoint before = between(first, middle), after = between(middle, last), cut = between(before, after);
  return {{{curve[0], first, before, cut}, {cut, after, last, curve[3]}}};
}

CurvePieces SplitAtExtrema(std::span<const SubpixelCubic> curves, bool horizontal) {
  CurvePieces pieces;
  for (SubpixelCubic rest : curves) {
    const auto rise = [&](size_t i) {
      return Wide{rest[i + 1].Coordinate(horizontal)} - rest[i].Coordinate(horizontal);
    };
    // A cubic turns at most twice in one direction. That makes three pieces for a curve, and three
    // curves just fill the nine places of CurvePieces.
    for (int turn = 0; turn < 2; ++turn) {
      // Behind a turn the curve starts level, whatever rounding has made of it.
      const Fract t = FindBernsteinRoot(turn == 0 ? rise(0) : 0, rise(1), rise(2));
      if (t == kNoRoot) break;
      const auto halves = SplitAtFraction(rest, t);
      pieces.Add(halves[0]);
      rest = halves[1];
    }
    pieces.Add(rest);
  }
  return pieces;
}

CurvePieces MakeMonotoneSegments(const SubpixelCubic& curve) {
  const CurvePieces vertically = SplitAtExtrema({&curve, 1}, false);
  return SplitAtExtrema({vertically.begin(), vertically.end()}, true);
}

void FlattenCubic(const SubpixelCubic& piece, const VRect& clip, VPoint*& cursor) {
  Subdivide(piece, clip, kMaxFlatteningDepth, cursor);
}

void FlattenCubicToCallback(const VRect& clip, const SubpixelCubic& curve, const PolylineProcedure& take) {
  const VRect subpixel_clip = ScaleRect(clip, kSubpixelScale);
  std::array<VPoint, 1 + kMaxFlattenedPoints> points;
  for (const SubpixelCubic& piece : MakeMonotoneSegments(curve)) {
    VPoint* cursor = points.data();
    *cursor++ = piece[0];
    FlattenCubic(piece, subpixel_clip, cursor);
    // The next piece overwrites the buffer, so the callee may use the points only during the call.
    take({points.data(), cursor});
  }
}
