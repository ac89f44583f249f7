#pragma once

#include "foundation/regions/grect.h"
#include "imaging/geometry/quad.h"

// The corners of one of the image's rectangles, followed through matrices: top left, top right, bottom right, bottom
// left. It speaks (x, y), as the layered image does.
class CornerQuad {
 public:
  struct Point {
    double x = 0;
    double y = 0;

    friend bool operator==(const Point&, const Point&) = default;
  };

  CornerQuad() = default;
  explicit CornerQuad(const Quad& corners) : corners_(corners) {}

  Point operator[](size_t corner) const { return ToPoint(corners_[corner]); }
  void SetCorner(size_t corner, Point point) { corners_[corner] = {.v = point.y, .h = point.x}; }
  const Quad& GetQuad() const { return corners_; }  // for a distortion

  FloatRect GetBounds() const { return QuadBounds(corners_); }
  Point GetCenter() const { return ToPoint(QuadCenter(corners_)); }

  void TransformQuad(const FloatMatrix& matrix) {
    for (FloatPoint& corner : corners_) corner = matrix.Map(corner);
  }

  friend bool operator==(const CornerQuad&, const CornerQuad&) = default;

 private:
  static Point ToPoint(FloatPoint point) { return {.x = point.h, .y = point.v}; }

  Quad corners_{};
};

inline CornerQuad QuadFromRect(const FloatRect& rect) { return CornerQuad(RectToQuad(rect)); }
inline CornerQuad QuadFromRect(const GRect& rect) { return QuadFromRect(FloatRect::From(ToVRect(rect))); }
