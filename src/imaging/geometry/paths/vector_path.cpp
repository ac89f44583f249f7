/*
 * Edits, measures and draws paths built from components, subpaths and cubic segments. To fill,
 * VDPath::AddFill fills the buffer's rows if the path starts full, then lets the components, in
 * their order, add the edges of their subpaths and resolve them into the area so far. Outlines
 * skip the buffer and go to the mask segment by segment. Knots sit in const vectors that copies
 * share, so an edit changes a copy of the vector and builds a new subpath from it, which also
 * recomputes the cached bounds.
 */
#include "imaging/geometry/paths/vector_path.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "foundation/exceptions.h"
#include "foundation/modulo.h"
#include "imaging/geometry/paths/path_outline.h"

using NanoTrellis::Require;
using NanoTrellis::UnicodeString;

namespace {

// AddOutline grows its pixels by this much before it looks for segments that touch them, so a line
// just outside a band is still passed on for drawing.
constexpr int32_t kOutlinePadding = 4;

// What is no number is drawn at 0, so the box must reach there: else a band would miss edges that the whole has.
FloatRect PaddedBox(std::span<const FloatPoint> points) {
  const auto as_drawn = [](double coordinate) { return std::isnan(coordinate) ? 0 : coordinate; };
  FloatRect box = FloatRect::Absent();
  for (const FloatPoint point : points) box.Include({as_drawn(point.v), as_drawn(point.h)});
  box.Outset(1);
  return box;
}

bool HasPositiveArea(const FloatRect& rect) { return rect.Height() > 0 && rect.Width() > 0; }

}  // namespace

// A cubic stays within the hull of its control points, so a box around the three points of each
// knot also encloses the curves between knots. AddFillEdges and AddOutline rely on this to skip a
// whole subpath.
VDSubPath::VDSubPath(std::vector<VDPathKnot> knots, bool closed)
    : knots_(std::make_shared<const std::vector<VDPathKnot>>(std::move(knots))), closed_(closed) {
  Require(!knots_->empty());
  for (const VDPathKnot& knot : *knots_) bounds_.Union(PaddedBox(std::array{knot.in, knot.anchor, knot.out}));
}

VDSubPath VDSubPath::Make(int32_t count, bool closed) {
  // Must come before the cast, which would turn a count of -1 into a huge size.
  Require(count >= 1);
  return {std::vector<VDPathKnot>(size_t(count)), closed};
}

const VDPathKnot& VDSubPath::GetKnot(int32_t index) const {
  const int32_t count = GetKnotCount();
  if (index >= 0 && index < count) return (*knots_)[size_t(index)];
  if (!closed_) NanoTrellis::ThrowOperationFailedText("$$$/VDSupport/Err/Paths/Logic=An internal error occurred.");
  // With four knots, index 4 gives knot 0, which is how the last segment of a closed subpath finds
  // its end.
  return (*knots_)[size_t(Modulo(index, count))];
}

// A closed subpath of one knot has one segment, a loop from the knot to itself. An open one has no
// segment after its last knot, and asking for it throws.
Cubic VDSubPath::GetSegment(int32_t index) const {
  const VDPathKnot &from = GetKnot(index), &to = GetKnot(index + 1);
  return {from.anchor, from.out, to.in, to.anchor};
}

// Counts the runs up or down that the control points make between these rows. A cubic turns no
// more often than its control points do, so the count also covers the curve. A rectangle from row
// 0 to 10 gives 2: one run down, one up.
int32_t VDSubPath::CountDirectionChanges(int32_t top, int32_t bottom) const {
  // Clamping flattens whatever lies above or below the rows, so turns out there add nothing.
  const auto limited = [=](FloatPoint point) { return std::min<double>(std::max<double>(point.v, top), bottom); };
  int32_t changes = 0, direction = 0;
  double last = limited(GetKnot(0).anchor);
  const auto step_to = [&](FloatPoint point) {
    const double next = limited(point);
    const int32_t step = (next > last) - (next < last);
    // A level step keeps the direction, so down, level, down counts once. The first real step
    // always counts, since the direction starts at 0.
    if (step != 0) changes += step != std::exchange(direction, step);
    last = next;
  };
  for (int32_t i = 0; i < GetSegmentCount(); ++i) {
    for (const FloatPoint point : GetSegment(i)) step_to(point);
  }
  // Covers the line that closes an open subpath when it is filled. A closed one has already ended
  // here, so the step is 0.
  step_to(GetKnot(0).anchor);
  return changes;
}

// The answer rests on the bounds of the whole subpath, so true doesn't promise that a segment was
// added.
bool VDSubPath::AddFillEdges(SpanBuffer& buffer, int32_t top, int32_t bottom) const {
  if (std::ceil(bounds_.bottom) < top || std::floor(bounds_.top) > bottom) return false;
  for (int32_t i = 0; i < GetSegmentCount(); ++i) {
    const Cubic segment = GetSegment(i);
    const FloatRect box = PaddedBox(segment);
    // Only rows decide. A segment far to the left or right must stay, since its crossings settle
    // what is inside along the entire row.
    if (std::ceil(box.bottom) > top && std::floor(box.top) < bottom) buffer.AddCubicEdges(segment);
  }
  // Runs from the last anchor to the first, in the direction of the outline, so that windings add
  // up as in a closed subpath.
  if (!closed_) buffer.AddPolygonEdgesFloat(std::array{knots_->back().anchor, knots_->front().anchor});
  return true;
}

// `area` is in the path's coordinates, `band` in the mask's pixels. Unlike a fill, the outline of
// an open subpath gets no closing line.
void VDSubPath::AddOutline(PathMask& mask, const VRect& band, const FloatRect& area, int32_t* runs) const {
  if (!bounds_.Touches(area)) return;
  for (int32_t i = 0; i < GetSegmentCount(); ++i) {
    const Cubic segment = GetSegment(i);
    if (PaddedBox(segment).Touches(area)) FrameCubic(mask, band, segment, runs);
  }
}

// Points come from the source, but flags stay, and this subpath's own flags decide which knots
// count as selected. A different number of knots leaves everything as it was.
void VDSubPath::TransformFrom(const VDSubPath& source, PathSelection selection, const FloatMatrix& matrix) {
  if (source.GetKnotCount() != GetKnotCount() || selection == PathSelection::kNothing) return;
  // The source may be this very subpath: its old vector stays untouched until the assignment at
  // the end.
  std::vector<VDPathKnot> knots = *knots_;
  for (size_t i = 0; i < knots.size(); ++i) {
    if (selection == PathSelection::kSelectedKnots && !knots[i].IsSelected()) continue;
    const VDPathKnot& from = source.GetKnots()[i];
    knots[i] = {matrix.Map(from.in), matrix.Map(from.anchor), matrix.Map(from.out), knots[i].flags};
  }
  *this = {std::move(knots), closed_};
}

void VDSubPath::MapFrom(const VDSubPath& source, const FloatPointMapper& mapper) {
  if (source.GetKnotCount() != GetKnotCount() || source.closed_ != closed_ || GetSegmentCount() == 0) return;
  std::vector<VDPathKnot> knots = *knots_;
  // The outer control points of an open subpath belong to no segment.
  knots.front().in = source.GetKnots().front().in;
  // On a closed subpath the loop below overwrites both of these points, as they belong to its last
  // segment.
  knots.back().out = source.GetKnots().back().out;
  mapper.Map(knots.front().in, 0);
  mapper.Map(knots.back().out, 1);
  for (int32_t i = 0; i < GetSegmentCount(); ++i) {
    Cubic segment = source.GetSegment(i);
    MapBezierThrough(segment, mapper);
    // An inner anchor is written twice, as the end of one segment and the start of the next, and
    // the later write stays. The remainder matters only when closed: of four knots, segment 3 ends
    // at knot 0.
    VDPathKnot &from = knots[size_t(i)], &to = knots[size_t(i + 1) % knots.size()];
    from.anchor = segment[0];
    from.out = segment[1];
    to.in = segment[2];
    to.anchor = segment[3];
  }
  *this = {std::move(knots), closed_};
}

void VDSubPath::Offset(FloatPoint by) {
  TransformFrom(*this, PathSelection::kEverything, FloatMatrix::MakeTranslation(by));
}

// Other flags survive: 19 (made, selected, linked) becomes 17.
void VDSubPath::Deselect() {
  std::vector<VDPathKnot> knots = *knots_;
  for (VDPathKnot& knot : knots)
    knot.flags &= ~(VDPathKnot::kSelected | VDPathKnot::kNextSegmentSelected | VDPathKnot::kPreviousSegmentSelected);
  *this = {std::move(knots), closed_};
}

// The minimum works because kXor is the largest enumerator: a value of 7 becomes 3.
VDPathComponent::VDPathComponent(std::vector<VDSubPath> subpaths, bool non_zero_winding, PathOperation operation,
                                 bool selected)
    : subpaths_(std::move(subpaths)),
      non_zero_winding_(non_zero_winding),
      operation_(std::min(operation, PathOperation::kXor)),
      selected_(selected) {
  Require(!subpaths_.empty());
}

const VDSubPath& VDPathComponent::GetSubPath(size_t index) const {
  Require(index < subpaths_.size());
  return subpaths_[index];
}

// Selected knots count only inside a selected component, so kSelectedKnots passes here on the same
// terms as kSelectedComponents.
bool VDPathComponent::IsAmong(PathSelection selection) const {
  return selection == PathSelection::kEverything || (selection != PathSelection::kNothing && selected_);
}

// An intersection matters even without any area of its own, since it then clears the mask.
bool VDPathComponent::HasArea(bool force) const {
  return (force || selected_) &&
         (operation_ == PathOperation::kIntersect || std::ranges::any_of(subpaths_, &VDSubPath::HasArea));
}

FloatRect VDPathComponent::GetBounds() const {
  FloatRect bounds = FloatRect::Absent();
  for (const VDSubPath& subpath : subpaths_) bounds.Union(subpath.GetBounds());
  return bounds;
}

// For kSelectedKnots a segment counts as soon as one of its ends is selected, because moving that
// knot reshapes it.
FloatRect VDPathComponent::GetExactBounds(PathSelection selection) const {
  FloatRect bounds = FloatRect::Absent();
  if (!IsAmong(selection)) return bounds;
  for (const VDSubPath& subpath : subpaths_) {
    for (int32_t i = 0; i < subpath.GetSegmentCount(); ++i) {
      const bool has_selected_end = subpath.GetKnot(i).IsSelected() || subpath.GetKnot(i + 1).IsSelected();
      if (selection == PathSelection::kSelectedKnots && !has_selected_end) continue;
      // Cutting the curve where it turns puts its extremes at the ends of pieces. The control
      // points of the uncut segment could lie far outside the curve.
      for (const SubpixelCubic& piece : MakeMonotoneSegments(subpath.GetSegment(i))) {
        for (const VPoint point : piece) bounds.Include(FloatPoint::From(point) * (1.0 / kSubpixels));
      }
    }
  }
  // A level or upright line has no height or no width, so it yields no bounds.
  return HasPositiveArea(bounds) ? bounds : FloatRect::Absent();
}

int32_t VDPathComponent::CountEdges(int32_t top, int32_t bottom) const {
  int32_t edges = 0;
  for (const VDSubPath& subpath : subpaths_) edges += subpath.CountDirectionChanges(top, bottom);
  return edges;
}

void VDPathComponent::AddFill(SpanBuffer& buffer, int32_t top, int32_t bottom) const {
  bool has_edges = false;
  // The compound assignment evaluates its right side each time. A short-circuiting `||` on
  // has_edges would stop adding edges after the first subpath that has some.
  for (const VDSubPath& subpath : subpaths_)
    has_edges |= subpath.HasArea() && subpath.AddFillEdges(buffer, top, bottom);
  // All subpaths are resolved together, so one can cut a hole into another. Without edges only an
  // intersection changes the area, by emptying it.
  if (has_edges || operation_ == PathOperation::kIntersect) buffer.Resolve(operation_, non_zero_winding_);
}

void VDPathComponent::TransformFrom(const VDPathComponent& source, PathSelection selection, const FloatMatrix& matrix) {
  if (source.subpaths_.size() != subpaths_.size() || !IsAmong(selection)) return;
  for (size_t i = 0; i < subpaths_.size(); ++i) subpaths_[i].TransformFrom(source.subpaths_[i], selection, matrix);
}

void VDPathComponent::MapFrom(const VDPathComponent& source, bool force, const FloatPointMapper& mapper) {
  if (source.subpaths_.size() != subpaths_.size() || !(force || selected_)) return;
  for (size_t i = 0; i < subpaths_.size(); ++i) subpaths_[i].MapFrom(source.subpaths_[i], mapper);
}

void VDPathComponent::Offset(FloatPoint by) {
  for (VDSubPath& subpath : subpaths_) subpath.Offset(by);
}

void VDPathComponent::Deselect() {
  for (VDSubPath& subpath : subpaths_) subpath.Deselect();
}

VDPath::VDPath(std::vector<VDPathComponent> components, bool initial_fill, UnicodeString name)
    : components_(std::move(components)), initial_fill_(initial_fill), name_(std::move(name)) {
  // AddFill doesn't use this setting of the path; each component resolves by its own rule.
  SetNonZeroWinding(false);
}

const VDPathComponent& VDPath::GetComponent(size_t index) const {
  Require(index < components_.size());
  return components_[index];
}

// The first component with an area decides, selected or not. If it subtracts or intersects, it
// needs a full mask to work on, as an empty one would stay empty.
bool VDPath::StartsFilled() const {
  for (const VDPathComponent& component : components_) {
    if (!component.HasArea(true)) continue;
    const PathOperation operation = component.GetOperation();
    return operation == PathOperation::kXor ? initial_fill_ : operation != PathOperation::kUnion;
  }
  return initial_fill_;
}

// A loose estimate: subtracted and intersected components widen the rectangle too.
ShapeBounds VDPath::GetBounds() const {
  ShapeBounds bounds{.starts_filled = StartsFilled()};
  for (const VDPathComponent& component : components_) {
    bounds.rect.Union(component.GetBounds());
    if (component.GetOperation() == PathOperation::kIntersect) bounds.starts_filled = false;
  }
  return bounds;
}

ShapeBounds VDPath::GetExactBounds(PathSelection selection, bool operation_aware) const {
  ShapeBounds bounds{.starts_filled = StartsFilled()};
  if (selection == PathSelection::kNothing) return bounds;
  for (const VDPathComponent& component : components_) {
    // Unless everything is asked for, this also drops components that aren't selected.
    if (operation_aware && !component.HasArea(selection == PathSelection::kEverything)) continue;
    PathOperation operation = component.GetOperation();
    // In a mask that is full without bounds, an intersection leaves just its own area.
    if (operation == PathOperation::kIntersect && std::exchange(bounds.starts_filled, false) && bounds.rect.IsEmpty())
      operation = PathOperation::kUnion;
    if (!operation_aware) operation = PathOperation::kUnion;
    // Taking away can't extend the bounds, and they aren't tightened for it either.
    if (operation == PathOperation::kSubtract) continue;
    const FloatRect own = component.GetExactBounds(selection);
    // A union over rows 0 to 10 followed by an intersection over 5 to 20 leaves 5 to 10.
    operation == PathOperation::kIntersect ? bounds.rect.Intersect(own) : bounds.rect.Union(own);
  }
  if (!HasPositiveArea(bounds.rect)) bounds.rect = FloatRect::Absent();
  return bounds;
}

VRect VDPath::PadPixelBounds(const VRect& bounds) const { return OutsetRect(bounds, kOutlinePadding); }

int32_t VDPath::CountEdges(int32_t top, int32_t bottom) const {
  // A full row already holds one span, whose start and end count as two edges.
  int32_t edges = StartsFilled() ? 2 : 0;
  for (const VDPathComponent& component : components_) edges += component.CountEdges(top, bottom);
  return edges;
}

void VDPath::AddOutline(PathMask& mask, const VRect& band, int32_t* runs) const {
  RectMapping to_path = mask.GetMapping();
  to_path.Invert();
  const VRect pixels = PadPixelBounds(mask.GetBounds().Intersection(band));
  // Rounding outward keeps segments that only just reach the padded pixels.
  const FloatRect area = FloatRect::From(to_path.MapRect(pixels, RectRounding::kOuter));
  for (const VDPathComponent& component : components_) {
    for (const VDSubPath& subpath : component.GetSubPaths()) subpath.AddOutline(mask, band, area, runs);
  }
}

// The order matters, since each component is joined to the result of those before it. Only the
// rows of `area` are used.
void VDPath::AddFill(SpanBuffer& buffer, const VRect& area) const {
  if (StartsFilled()) buffer.FillRows();
  for (const VDPathComponent& component : components_) component.AddFill(buffer, area.top, area.bottom);
}

void VDPath::TransformFrom(const VDPath& source, PathSelection selection, const FloatMatrix& matrix) {
  if (source.components_.size() != components_.size()) return;
  for (size_t i = 0; i < components_.size(); ++i)
    components_[i].TransformFrom(source.components_[i], selection, matrix);
}

void VDPath::MapFrom(const VDPath& source, bool force, const FloatPointMapper& mapper) {
  if (source.components_.size() != components_.size()) return;
  for (size_t i = 0; i < components_.size(); ++i) components_[i].MapFrom(source.components_[i], force, mapper);
}

void VDPath::Offset(FloatPoint by) {
  for (VDPathComponent& component : components_) component.Offset(by);
}

// The copy shares its knots with this path until Deselect gives it new ones, so this path keeps
// its selection. The components' own selected state is copied unchanged.
VDPath VDPath::CloneDeselected() const {
  VDPath copy = *this;
  for (VDPathComponent& component : copy.components_) component.Deselect();
  return copy;
}

VDPath VDPath::CopyWithName(const UnicodeString& name) const {
  VDPath copy = name == name_ ? *this : CloneDeselected();
  copy.name_ = name;
  return copy;
}

bool operator==(const VDPath& a, const VDPath& b) {
  return a.components_ == b.components_ && a.initial_fill_ == b.initial_fill_ && a.name_ == b.name_ &&
         a.IsNonZeroWinding() == b.IsNonZeroWinding();
}

VDPathRef MakeVDPath(const UnicodeString& name, bool initial_fill, std::vector<VDPathComponent> components) {
  return std::make_shared<const VDPath>(std::move(components), initial_fill, name);
}

VDPathRef MakeVDPathWithSubPath(const UnicodeString& name, bool initial_fill, const VDSubPath& subpath,
                                bool non_zero_winding, PathOperation operation, bool selected) {
  return MakeVDPath(name, initial_fill, {VDPathComponent({subpath}, non_zero_winding, operation, selected)});
}

// No path means no clipping, while a path without exact bounds empties the rectangle.
void ClipRectToPathBounds(FloatRect& rect, const VDPath* path) {
  if (path == nullptr || !HasPositiveArea(rect)) return;
  const FloatRect bounds = path->GetExactBounds(PathSelection::kEverything, true).rect;
  bounds.IsEmpty() ? void(rect = {}) : rect.Intersect(bounds);
}
