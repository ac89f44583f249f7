// The quadrilateral that a distortion maps a rectangle onto, with corners (v, h).
#pragma once

#include <array>
#include <cstdint>

#include "imaging/geometry/float_matrix.h"
#include "imaging/geometry/float_rect.h"

// Where the top-left, top-right, bottom-right and bottom-left corners go. Edge i runs from corner i to the next.
using Quad = std::array<FloatPoint, 4>;

Quad RectToQuad(const FloatRect& rect);
FloatRect QuadBounds(const Quad& quad);
FloatPoint QuadCenter(const Quad& quad);  // the mean of the corners
FloatPoint QuadEdgeMidpoint(const Quad& quad, int edge);
void QuadOffset(Quad& quad, FloatPoint by);

// Whether it is more than 30,000 pixels high or wide.
bool QuadTooBig(const FloatRect& bounds);
inline bool QuadBoundsTooBig(const Quad& quad) { return QuadTooBig(QuadBounds(quad)); }

// A corner rounded by its neighbours, in pixels and in 1/32 pixels.
VPoint QuadCornerPixel(const Quad& quad, int corner);
VPoint QuadCornerSubpixel(const Quad& quad, int corner);

// Maps the rectangle onto the parallelogram of the corners 0, 1 and 3. Fails when it has no height or width.
FloatMatrix QuadToAffine(const FloatRect& rect, const Quad& quad);
inline FloatMatrix QuadToAffine(const VRect& rect, const Quad& quad) {
  return QuadToAffine(FloatRect::From(rect), quad);
}

// Handles 1 to 4 are the corners, 5 to 8 the middles of the edges, 9 is the reference point, any other the centre.
FloatPoint QuadHandlePoint(const Quad& quad, int32_t handle, FloatPoint reference);

// A quadrilateral that is being edited.
struct QuadHandles {
  Quad corners{};
  int32_t selected = 0;
  int32_t value = 0;  // kept for the editor, like `flag`
  FloatPoint reference;
  bool flag = false;

  FloatPoint HandlePoint(bool center) const { return QuadHandlePoint(corners, center ? 0 : selected, reference); }
};
