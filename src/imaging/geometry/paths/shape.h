// Whatever can be rendered into an 8-bit mask: 0 outside, 255 inside, shares along a smooth edge. Rendering changes no
// shape, and a pixel's value doesn't depend on the piece that it is rendered in. Progress goes to the current scope.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>

#include "imaging/geometry/rect_mapping.h"

class PathMask;
class SpanBuffer;

struct ShapeBounds {
  FloatRect rect = FloatRect::Absent();
  bool starts_filled = false;  // the mask is full outside them

  uint8_t GetOutsideValue() const { return starts_filled ? 255 : 0; }
};

// Memory for the pixels of a rectangle.
struct MaskTile {
  uint8_t* pixels;
  VRect rect;
  ptrdiff_t row_bytes;

  MaskTile GetPart(const VRect& part) const {
    return {pixels + (ptrdiff_t{part.top} - rect.top) * row_bytes + (ptrdiff_t{part.left} - rect.left), part,
            row_bytes};
  }
  void Fill(uint8_t value) const;
  void MapThrough(const uint8_t table[256]) const;
};

class VDShape {
 public:
  virtual ~VDShape() = default;

  virtual ShapeBounds GetBounds() const = 0;
  virtual VRect PadPixelBounds(const VRect& bounds) const { return OutsetRect(bounds, 1); }  // room for its outline

  // For a tile within the shape's bounds in pixels, which are `mapped_bounds`.
  virtual void RenderTile(const MaskTile& tile, const RectMapping& mapping, const VRect& mapped_bounds,
                          bool antialias) const = 0;
};

// Fills every pixel that it touches.
class VDRectangle final : public VDShape {
 public:
  explicit VDRectangle(const FloatRect& bounds = FloatRect::Absent()) : bounds_(bounds) {}

  void SetBounds(const FloatRect& bounds) { bounds_ = bounds; }
  ShapeBounds GetBounds() const override { return {bounds_}; }
  void RenderTile(const MaskTile& tile, const RectMapping&, const VRect&, bool) const override { tile.Fill(255); }

 private:
  FloatRect bounds_;
};

class VDEllipse final : public VDShape {
 public:
  explicit VDEllipse(const VRect& bounds = {}) : bounds_(bounds) {}

  void SetBounds(const VRect& bounds) { bounds_ = bounds; }
  ShapeBounds GetBounds() const override { return {FloatRect::From(bounds_)}; }
  void RenderTile(const MaskTile& tile, const RectMapping&, const VRect& mapped_bounds, bool antialias) const override;

 private:
  VRect bounds_;
};

// A shape that is given by outlines.
class VDPolygon : public VDShape {
 public:
  bool IsNonZeroWinding() const { return non_zero_winding_; }  // for edges that `AddFill` leaves unresolved
  void SetNonZeroWinding(bool non_zero_winding) { non_zero_winding_ = non_zero_winding; }

  void RenderTile(const MaskTile& tile, const RectMapping& mapping, const VRect&, bool antialias) const override;

  // Sets each pixel to the number of its sub-samples that are inside.
  void RenderSampleCounts(const MaskTile& tile, const RectMapping& mapping, VPoint samples) const;
  void DrawOutline(PathMask& mask, const VRect& area) const;  // one pixel wide

  // Rows and areas are in the shape's own coordinates, the band of an outline in the mask's.
  virtual int32_t CountEdges(int32_t top, int32_t bottom) const = 0;  // about how many may cross one of these rows
  virtual void AddOutline(PathMask& mask, const VRect& band, int32_t* runs) const = 0;
  virtual void AddFill(SpanBuffer& buffer, const VRect& area) const = 0;

 private:
  bool non_zero_winding_ = true;
};

inline std::shared_ptr<VDShape> MakeRectangleShape(const FloatRect& bounds) {
  return std::make_shared<VDRectangle>(bounds);
}
inline std::shared_ptr<VDShape> MakeEllipseShape(const VRect& bounds) { return std::make_shared<VDEllipse>(bounds); }

inline VRect GetPathBoundsRect(const VDShape& shape) { return shape.GetBounds().rect.GetEnclosingVRect(); }
VRect GetMappedShapeBounds(const VDShape& shape, const RectMapping& mapping);
VRect GetPaddedMappedShapeBounds(const VDShape& shape, const RectMapping& mapping);

void RenderShapeIntoBuffer(const VDShape& shape, uint8_t* destination, const VRect& area, ptrdiff_t row_bytes,
                           const RectMapping& mapping = kIdentityMapping, bool antialias = true);

// Cuts an area into the piece inside a shape's bounds and those around it, and takes each in a step of progress.
void VisitShapePieces(const VRect& area, const VRect& shape_bounds,
                      const std::function<void(const VRect& piece, bool is_inside)>& visit);
