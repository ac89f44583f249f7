// Areas bounded by cubic Bezier outlines. A path combines components, a component fills subpaths by one rule, a subpath
// joins knots. All are values; copies share their knots, and any number of threads may read them.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "foundation/text/unicode_string.h"
#include "imaging/geometry/paths/shape.h"
#include "imaging/geometry/paths/span_buffer.h"

// What an operation applies to.
enum class PathSelection : uint32_t { kNothing, kEverything, kSelectedComponents, kSelectedKnots };

struct VDPathKnot {
  enum Flags : uint32_t {
    kMade = 1,
    kSelected = 2,
    kNextSegmentSelected = 4,
    kPreviousSegmentSelected = 8,
    kLinked = 16
  };

  FloatPoint in;  // the control point before the anchor
  FloatPoint anchor;
  FloatPoint out;
  uint32_t flags = kMade;

  static VDPathKnot At(FloatPoint point, uint32_t flags = kMade) { return {point, point, point, flags}; }

  bool IsSelected() const { return (flags & kSelected) != 0; }
  bool IsLinked() const { return (flags & kLinked) != 0; }  // the outline runs smoothly through it
  void SetLinked(bool linked) { flags = linked ? flags | kLinked : flags & ~kLinked; }

  friend bool operator==(const VDPathKnot&, const VDPathKnot&) = default;
};

class VDSubPath {
 public:
  VDSubPath(std::vector<VDPathKnot> knots, bool closed);  // at least one
  static VDSubPath Make(int32_t count, bool closed);      // of knots at the origin

  bool IsClosed() const { return closed_; }
  bool HasArea() const { return closed_ || knots_->size() > 1; }
  std::span<const VDPathKnot> GetKnots() const { return *knots_; }
  int32_t GetKnotCount() const { return int32_t(knots_->size()); }
  const VDPathKnot& GetKnot(int32_t index) const;  // wraps round when closed
  int32_t GetSegmentCount() const { return GetKnotCount() - !closed_; }
  Cubic GetSegment(int32_t index) const;

  const FloatRect& GetBounds() const { return bounds_; }  // of all control points, and a pixel more
  int32_t CountDirectionChanges(int32_t top, int32_t bottom) const;

  // An open subpath is filled as if a line closed it. Answers whether it comes near these rows.
  bool AddFillEdges(SpanBuffer& buffer, int32_t top, int32_t bottom) const;
  void AddOutline(PathMask& mask, const VRect& band, const FloatRect& area, int32_t* runs) const;

  // The points become the image of the source's, if that has the same form.
  void TransformFrom(const VDSubPath& source, PathSelection selection, const FloatMatrix& matrix);
  void MapFrom(const VDSubPath& source, const FloatPointMapper& mapper);
  void Offset(FloatPoint by);
  void Deselect();

  friend bool operator==(const VDSubPath& a, const VDSubPath& b) {
    return a.closed_ == b.closed_ && *a.knots_ == *b.knots_;
  }

 private:
  std::shared_ptr<const std::vector<VDPathKnot>> knots_;
  bool closed_;
  FloatRect bounds_ = FloatRect::Absent();
};

class VDPathComponent {
 public:
  // A component has at least one subpath. An unknown operation is taken as `kXor`.
  VDPathComponent(std::vector<VDSubPath> subpaths, bool non_zero_winding, PathOperation operation,
                  bool selected = false);

  bool IsNonZeroWinding() const { return non_zero_winding_; }
  PathOperation GetOperation() const { return operation_; }
  bool IsSelected() const { return selected_; }
  std::span<const VDSubPath> GetSubPaths() const { return subpaths_; }
  const VDSubPath& GetSubPath(size_t index) const;

  bool HasArea(bool force) const;  // whether it can change a mask; without `force`, only when selected
  FloatRect GetBounds() const;
  FloatRect GetExactBounds(PathSelection selection) const;  // absent unless they have an area
  int32_t CountEdges(int32_t top, int32_t bottom) const;
  void AddFill(SpanBuffer& buffer, int32_t top, int32_t bottom) const;

  void TransformFrom(const VDPathComponent& source, PathSelection selection, const FloatMatrix& matrix);
  void MapFrom(const VDPathComponent& source, bool force, const FloatPointMapper& mapper);
  void Offset(FloatPoint by);
  void Deselect();  // its knots

  friend bool operator==(const VDPathComponent&, const VDPathComponent&) = default;

 private:
  bool IsAmong(PathSelection selection) const;

  std::vector<VDSubPath> subpaths_;
  bool non_zero_winding_;
  PathOperation operation_;
  bool selected_;
};

class VDPath final : public VDPolygon {
 public:
  explicit VDPath(std::vector<VDPathComponent> components = {}, bool initial_fill = false,
                  NanoTrellis::UnicodeString name = {});

  const NanoTrellis::UnicodeString& GetName() const { return name_; }
  bool HasInitialFill() const { return initial_fill_; }
  std::span<const VDPathComponent> GetComponents() const { return components_; }
  const VDPathComponent& GetComponent(size_t index) const;

  // Whether the first component works on a full mask: it does when it can only take away, or is xor with initial fill.
  bool StartsFilled() const;

  // The bounds of the curves themselves. When aware of operations, only around what stays of the components.
  ShapeBounds GetExactBounds(PathSelection selection, bool operation_aware) const;

  ShapeBounds GetBounds() const override;
  VRect PadPixelBounds(const VRect& bounds) const override;
  int32_t CountEdges(int32_t top, int32_t bottom) const override;
  void AddOutline(PathMask& mask, const VRect& band, int32_t* runs) const override;
  void AddFill(SpanBuffer& buffer, const VRect& area) const override;

  // The source may be this path.
  void TransformFrom(const VDPath& source, PathSelection selection, const FloatMatrix& matrix);
  void MapFrom(const VDPath& source, bool force, const FloatPointMapper& mapper);
  void Offset(FloatPoint by);

  VDPath CloneDeselected() const;
  VDPath CopyWithName(const NanoTrellis::UnicodeString& name) const;  // deselected, if the name is another

  friend bool operator==(const VDPath& a, const VDPath& b);

 private:
  std::vector<VDPathComponent> components_;
  bool initial_fill_;
  NanoTrellis::UnicodeString name_;
};

// How layers hold a path; null is none.
using VDPathRef = std::shared_ptr<const VDPath>;

VDPathRef MakeVDPath(const NanoTrellis::UnicodeString& name, bool initial_fill,
                     std::vector<VDPathComponent> components = {});
VDPathRef MakeVDPathWithSubPath(const NanoTrellis::UnicodeString& name, bool initial_fill, const VDSubPath& subpath,
                                bool non_zero_winding, PathOperation operation, bool selected);

// A rectangle with an area is cut to the path's exact bounds; to the zero rectangle, if it has none.
void ClipRectToPathBounds(FloatRect& rect, const VDPath* path);
