#pragma once

#include <cstddef>
#include <variant>
#include <vector>

#include "foundation/exceptions.h"
#include "foundation/regions/grect.h"

struct FloatMatrix;

// An ellipse by the rectangle around it.
class GEllipse {
 public:
  GEllipse() = default;
  explicit GEllipse(const GRect& box) : box_(box) {}

  const GRect& GetBox() const { return box_; }
  GPoint GetCenter() const;  // halves are rounded down
  // The line itself is inside. Of another ellipse the ends of its axes count.
  bool Contains(const GEllipse& other) const;
  bool Contains(GPoint point) const { return Contains(GEllipse(RectFromPoints(point, point))); }
  // Whether the circle with this box reaches into the rectangle; touching isn't enough.
  bool IntersectsRect(const GRect& rect) const;

  friend bool operator==(const GEllipse&, const GEllipse&) = default;

 private:
  GRect box_;
};

// A closed polygon.
class GPolygon {
 public:
  GPolygon() = default;
  explicit GPolygon(std::vector<GPoint> points);

  const std::vector<GPoint>& GetPoints() const { return points_; }
  const GRect& GetBounds() const { return bounds_; }  // reaches to the outermost points, not beyond them
  bool Contains(GPoint point) const;                  // by the even-odd rule
  bool MeetsRect(const GRect& rect) const;

  void AddPoint(GPoint point);
  void Offset(GPoint offset);

  friend bool operator==(const GPolygon&, const GPolygon&) = default;

 private:
  std::vector<GPoint> points_;
  GRect bounds_;
};

// The areas of one image map, all of one kind. A user's map has one, a map that follows a layer any number.
class CImageMapShapes {
 public:
  using Rects = std::vector<GRect>;  // whose right and bottom edges count as inside
  using Ellipses = std::vector<GEllipse>;
  using Polygons = std::vector<GPolygon>;

  CImageMapShapes(std::variant<Rects, Ellipses, Polygons> shapes) : shapes_(std::move(shapes)) {}

  const std::variant<Rects, Ellipses, Polygons>& Get() const { return shapes_; }
  size_t GetCount() const;
  GRect GetBounds(size_t index) const;  // all 0 when there is no shape at all
  bool HitTest(GPoint point) const;

  // A shape of another kind than the list's fails an assertion, and so does an index behind the end.
  template <class Shape>
  void Add(const Shape& shape) {
    Write<Shape>().push_back(shape);
  }
  template <class Shape>
  void Replace(size_t index, const Shape& shape) {
    NanoTrellis::Require(index < GetCount());
    Write<Shape>()[index] = shape;
  }

  void Offset(GPoint offset);
  // Rectangles stay upright and ellipses become circles: pages know no others.
  void Transform(const FloatMatrix& matrix);

  friend bool operator==(const CImageMapShapes&, const CImageMapShapes&) = default;

 private:
  template <class Shape>
  std::vector<Shape>& Write() {
    NanoTrellis::Require(std::holds_alternative<std::vector<Shape>>(shapes_));
    return std::get<std::vector<Shape>>(shapes_);
  }

  std::variant<Rects, Ellipses, Polygons> shapes_;
};
