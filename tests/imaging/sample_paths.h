// Vector masks for tests of layers.
#pragma once

#include "imaging/geometry/paths/vector_path.h"

inline VDPathRef MakeFractionalRectPath(const FloatRect& rect) {
  // The knots go round from the top left by way of the top right. Each takes its vertical place
  // first, so swapping the two would mirror the outline.
  const VDSubPath outline({VDPathKnot::At({rect.top, rect.left}), VDPathKnot::At({rect.top, rect.right}),
                           VDPathKnot::At({rect.bottom, rect.right}), VDPathKnot::At({rect.bottom, rect.left})},
                          true);
  return MakeVDPathWithSubPath({}, false, outline, true, PathOperation::kUnion, false);
}

inline VDPathRef MakeRectPath(const GRect& rect) { return MakeFractionalRectPath(FloatRect::From(ToVRect(rect))); }
