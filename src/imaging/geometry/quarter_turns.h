// The eight ways of laying a picture on the grid, and what is left of a rotation beside them. Angles count hundredths
// of a degree, clockwise on the screen.
#pragma once

#include <cstdint>
#include <numbers>

#include "imaging/geometry/quad.h"

// The three are applied in this order.
struct Orientation {
  bool mirror_h = false;
  bool mirror_v = false;
  bool transpose = false;

  Orientation Inverse() const { return transpose ? Orientation{mirror_v, mirror_h, true} : *this; }

  friend bool operator==(const Orientation&, const Orientation&) = default;
};

// Mirrors within the frame, and brings the frame's top-left corner to `origin`. A rectangle that would go beyond the
// last coordinate fails as too big.
FloatPoint OrientPoint(FloatPoint point, const FloatRect& frame, FloatPoint origin, Orientation orientation);
VRect OrientRect(const VRect& rect, const VRect& frame, VPoint origin, Orientation orientation);

// Where the corners of the oriented source go, in the usual order.
Quad ReorderQuadCorners(Quad quad, Orientation orientation);

inline constexpr int32_t kQuarterTurn = 9000;

// Uses the single-precision pi that the editor turns by.
constexpr double HundredthsToRadians(int32_t angle) {
  return angle * double{std::numbers::pi_v<float>} / (2 * kQuarterTurn);
}

struct QuarterTurns {
  Orientation orientation;
  int32_t rest = 0;  // at most an eighth of a turn either way
};
QuarterTurns NormalizeQuarterTurns(int32_t angle);

// These tell where a rectangle lies that is turned around the centre of `reference`. Unless the angle is one of quarter
// turns, they fail for more than 30,000 pixels.
VPoint RotatedSize(VPoint size, int32_t angle);
VRect RotatedBounds(const VRect& rect, const FloatRect& reference, int32_t angle);
FloatPoint RotatedTopLeft(const VRect& rect, const FloatRect& reference, int32_t angle);  // before it is rounded
// The centre stays where it is, but for a turn that would lay pixels across others: that moves all by the same half
// pixel, so that what turns together stays together. A turn back moves all back.
FloatPoint RotatedCenter(const FloatRect& reference, int32_t angle);
