/*
 * Measures, moves and rounds quadrilaterals, and finds the points an editor can grab. Corners are
 * addressed by an index that wraps round, so neighbours and edges need no special case at the last
 * corner.
 */
#include "imaging/geometry/quad.h"

#include <cmath>

namespace {

constexpr double kLargestExtent = 30000;

// Index 4 gives corner 0, and `corner + 3` is the corner before.
FloatPoint CornerOf(const Quad& quad, int index) { return quad[size_t(index & 3)]; }

// Scaling comes before rounding, so subpixel corners keep their fraction of a pixel.
VPoint RoundCorner(const Quad& quad, int corner, double scale) {
  return RoundBetween(CornerOf(quad, corner + 3) * scale, CornerOf(quad, corner) * scale,
                      CornerOf(quad, corner + 1) * scale);
}

}  // namespace

Quad RectToQuad(const FloatRect& rect) {
  return {{{rect.top, rect.left}, {rect.top, rect.right}, {rect.bottom, rect.right}, {rect.bottom, rect.left}}};
}

FloatRect QuadBounds(const Quad& quad) {
  FloatRect bounds = FloatRect::Absent();
  for (const FloatPoint& corner : quad) bounds.Include(corner);
  return bounds;
}

FloatPoint QuadCenter(const Quad& quad) { return (quad[0] + quad[1] + quad[2] + quad[3]) * 0.25; }

FloatPoint QuadEdgeMidpoint(const Quad& quad, int edge) {
  return (CornerOf(quad, edge) + CornerOf(quad, edge + 1)) * 0.5;
}

void QuadOffset(Quad& quad, FloatPoint by) {
  for (FloatPoint& corner : quad) corner = corner + by;
}

// Sides are first rounded outward to whole pixels: 0.5 to 30000.5 spans 30001 and is too big,
// while exactly 30000 still passes.
bool QuadTooBig(const FloatRect& bounds) {
  return std::ceil(bounds.bottom) - std::floor(bounds.top) > kLargestExtent ||
         std::ceil(bounds.right) - std::floor(bounds.left) > kLargestExtent;
}

VPoint QuadCornerPixel(const Quad& quad, int corner) { return RoundCorner(quad, corner, 1); }
VPoint QuadCornerSubpixel(const Quad& quad, int corner) { return RoundCorner(quad, corner, kSubpixels); }

// Goes through the unit square: its h axis becomes the edge from corner 0 to 1, its v axis the
// edge from 0 to 3. Corner 2 is ignored, so it is met only if the quadrilateral is a
// parallelogram.
FloatMatrix QuadToAffine(const FloatRect& rect, const Quad& quad) {
  const FloatPoint across = quad[1] - quad[0], down = quad[3] - quad[0];
  return FloatMatrix::MakeRectToRect(rect, {0, 0, 1, 1})
      .Concat({across.h, across.v, down.h, down.v, quad[0].h, quad[0].v});
}

FloatPoint QuadHandlePoint(const Quad& quad, int32_t handle, FloatPoint reference) {
  if (handle >= 1 && handle <= 4) return CornerOf(quad, handle - 1);
  // Handle 6 is edge 1, halfway between corners 1 and 2.
  if (handle >= 5 && handle <= 8) return QuadEdgeMidpoint(quad, handle - 5);
  return handle == 9 ? reference : QuadCenter(quad);
}
