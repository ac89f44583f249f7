/*
 * Edits subpaths, components and paths by copying the list that changes, altering the copy and
 * building a new value around it with the other properties of the old one. The work on a component
 * or path is layered on the work for the level below. Selection is kept as flags on the knots,
 * where a segment is marked at both of its ends, so whatever marks or reverses segments must keep
 * the two ends in agreement.
 */
#include "imaging/geometry/paths/path_editing.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "foundation/exceptions.h"

using NanoTrellis::Require;
using enum VDPathKnot::Flags;

namespace {

using Knots = std::vector<VDPathKnot>;

constexpr uint32_t kBothSegmentsSelected = kNextSegmentSelected | kPreviousSegmentSelected;

template <class Item>
std::vector<Item> Joined(std::span<const Item> items, std::span<const Item> more = {}) {
  std::vector<Item> result(items.begin(), items.end());
  result.insert(result.end(), more.begin(), more.end());
  return result;
}

template <class Item>
std::vector<Item> Replaced(std::span<const Item> items, size_t index, const Item& item) {
  // The check must come before the copy is indexed, since the vector's own operator does not
  // check.
  Require(index < items.size());
  std::vector<Item> result = Joined(items);
  result[index] = item;
  return result;
}

template <class Item>
std::vector<Item> Removed(std::span<const Item> items, size_t index) {
  Require(index < items.size());
  // Joins what lies before the item with what lies after it; for the last item the second part is
  // empty.
  return Joined(items.first(index), items.subspan(index + 1));
}

// For a subpath, or a component.
template <class Part>
Part BeginSelecting(Part part, SelectMode mode) {
  // `part` is the caller's copy, so clearing it leaves the original selected.
  if (mode == SelectMode::kExclusive) part.Deselect();
  return part;
}

// Both ends of a segment carry its mark.
void MarkSegment(Knots& knots, size_t index) {
  knots[index].flags |= kNextSegmentSelected;
  // The remainder leads from the last knot back to the first: in a closed subpath of four, segment
  // 3 ends at knot 0. Callers must pass only segments that exist, or an open subpath would be
  // marked across its gap.
  knots[(index + 1) % knots.size()].flags |= kPreviousSegmentSelected;
}

VDPathComponent WithSubPaths(const VDPathComponent& like, std::vector<VDSubPath> subpaths) {
  return {std::move(subpaths), like.IsNonZeroWinding(), like.GetOperation(), like.IsSelected()};
}

VDPathComponent WithSelection(const VDPathComponent& component, size_t index, const VDSubPath& selected,
                              SelectMode mode) {
  // The temporary from BeginSelecting lives until the end of the full expression, so its span
  // remains valid while Replaced copies from it. The component becomes selected whatever it was
  // before.
  return {Replaced(BeginSelecting(component, mode).GetSubPaths(), index, selected), component.IsNonZeroWinding(),
          component.GetOperation(), true};
}

VDPath WithComponents(const VDPath& like, std::vector<VDPathComponent> components) {
  VDPath path(std::move(components), like.HasInitialFill(), like.GetName());
  // The constructor takes the fill and the name but not the winding, which would be lost without
  // this call.
  path.SetNonZeroWinding(like.IsNonZeroWinding());
  return path;
}

}  // namespace

VDSubPath ReplaceKnot(const VDSubPath& subpath, size_t index, const VDPathKnot& knot) {
  return {Replaced(subpath.GetKnots(), index, knot), subpath.IsClosed()};
}

VDSubPath RemoveKnot(const VDSubPath& subpath, size_t index) {
  return {Removed(subpath.GetKnots(), index), subpath.IsClosed()};
}

VDSubPath AppendKnot(const VDSubPath& open, const VDPathKnot& knot) { return Concatenate(open, {{knot}, false}); }

VDSubPath Concatenate(const VDSubPath& first_open, const VDSubPath& second_open) {
  // A closed subpath has no free end to join at, so both must be open.
  Require(!first_open.IsClosed() && !second_open.IsClosed());
  return {Joined(first_open.GetKnots(), second_open.GetKnots()), false};
}

VDSubPath CloseSubPath(const VDSubPath& subpath, bool merge) {
  Knots knots = Joined(subpath.GetKnots());
  if (merge && knots.size() > 1 && knots.front().anchor == knots.back().anchor) {
    // The first knot keeps its anchor, outgoing handle and flags. From the last one only the
    // incoming handle survives, which shapes the segment that now arrives here.
    knots.front().in = knots.back().in;
    knots.pop_back();
  }
  return {std::move(knots), true};
}

VDSubPath ExtractKnots(const VDSubPath& subpath, int32_t first, int32_t end) {
  Knots knots;
  for (int32_t i = first; i < end; ++i) knots.push_back(subpath.GetKnot(i));
  return {std::move(knots), false};
}

VDSubPath Reversed(const VDSubPath& subpath) {
  Knots knots(subpath.GetKnots().rbegin(), subpath.GetKnots().rend());
  for (VDPathKnot& knot : knots) {
    // Run backward, the handle that led into a knot leads out of it.
    std::swap(knot.in, knot.out);
    const uint32_t segments = knot.flags & kBothSegmentsSelected;
    // Flipping both bits exchanges them when just one is set: a mark for the next segment becomes
    // one for the previous. With both or neither set there is nothing to exchange.
    if (segments != 0 && segments != kBothSegmentsSelected) knot.flags ^= kBothSegmentsSelected;
  }
  return {std::move(knots), subpath.IsClosed()};
}

VDSubPath SelectKnot(const VDSubPath& subpath, size_t index, bool with_segments, SelectMode mode) {
  Knots knots = Joined(BeginSelecting(subpath, mode).GetKnots());
  // This also rules out an empty list before the remainder below divides by its size.
  Require(index < knots.size());
  knots[index].flags |= kSelected;
  if (with_segments) {
    knots[index].flags |= kBothSegmentsSelected;
    // The segment with the knot's own index follows it and the one before that index precedes it.
    // For knot 0 of an open subpath with four knots these are 0 and 3; segment 3 doesn't exist and
    // is passed over.
    for (const size_t segment : {index, (index + knots.size() - 1) % knots.size()}) {
      if (segment < size_t(subpath.GetSegmentCount())) MarkSegment(knots, segment);
    }
  }
  return {std::move(knots), subpath.IsClosed()};
}

VDSubPath SelectSegment(const VDSubPath& subpath, size_t index, SelectMode mode) {
  Require(index < size_t(subpath.GetSegmentCount()));
  Knots knots = Joined(BeginSelecting(subpath, mode).GetKnots());
  MarkSegment(knots, index);
  // Looks at the marks after the new one is set. In the adding mode, selecting segment 1 and then
  // segment 2 also selects knot 2, which lies between them.
  for (VDPathKnot* end : {&knots[index], &knots[(index + 1) % knots.size()]}) {
    if ((end->flags & kBothSegmentsSelected) == kBothSegmentsSelected) end->flags |= kSelected;
  }
  return {std::move(knots), subpath.IsClosed()};
}

double GetLength(const VDSubPath& subpath) {
  // The polylines of fills keep only within a pixel of the curve, which would shorten a small one by much.
  constexpr int kChords = 64;
  // Adds up 64 chords for each segment, at even steps of t. Chords cut corners, so the sum
  // approaches the true length from below.
  double length = 0;
  for (int32_t i = 0; i < subpath.GetSegmentCount(); ++i) {
    const Cubic curve = subpath.GetSegment(i);
    FloatPoint from = curve[0];
    for (int chord = 1; chord <= kChords; ++chord) {
      const FloatPoint to = EvaluateBezier(curve, double(chord) / kChords);
      length += std::hypot(to.v - from.v, to.h - from.h);
      from = to;
    }
  }
  return length;
}

VDPathComponent WithOperation(const VDPathComponent& component, PathOperation operation) {
  return {Joined(component.GetSubPaths()), component.IsNonZeroWinding(), operation, component.IsSelected()};
}

VDPathComponent ReplaceSubPath(const VDPathComponent& component, size_t index, const VDSubPath& subpath) {
  return WithSubPaths(component, Replaced(component.GetSubPaths(), index, subpath));
}

VDPathComponent RemoveSubPath(const VDPathComponent& component, size_t index) {
  return WithSubPaths(component, Removed(component.GetSubPaths(), index));
}

VDPathComponent SelectKnot(const VDPathComponent& component, size_t subpath, size_t index, bool with_segments,
                           SelectMode mode) {
  // The mode is used twice: the inner call clears the chosen subpath before marking it, and
  // WithSelection clears its siblings.
  return WithSelection(component, subpath, SelectKnot(component.GetSubPath(subpath), index, with_segments, mode), mode);
}

VDPathComponent SelectSegment(const VDPathComponent& component, size_t subpath, size_t index, SelectMode mode) {
  return WithSelection(component, subpath, SelectSegment(component.GetSubPath(subpath), index, mode), mode);
}

VDPath ReplaceComponent(const VDPath& path, size_t index, const VDPathComponent& component) {
  return WithComponents(path, Replaced(path.GetComponents(), index, component));
}

VDPath RemoveComponent(const VDPath& path, size_t index) {
  return WithComponents(path, Removed(path.GetComponents(), index));
}

VDPath RemoveSubPath(const VDPath& path, size_t component, size_t subpath) {
  const VDPathComponent& owner = path.GetComponent(component);
  // A component can't be left without subpaths, so it goes as a whole. The test for index 0 lets a
  // wrong index fall through to the range check instead of deleting the component.
  if (owner.GetSubPaths().size() == 1 && subpath == 0) return RemoveComponent(path, component);
  return ReplaceComponent(path, component, RemoveSubPath(owner, subpath));
}

VDPath AppendComponents(const VDPath& path, const VDPath& other) {
  // The fill, winding and name of `path` win; those of `other` are dropped.
  return WithComponents(path, Joined(path.GetComponents(), other.GetComponents()));
}

bool HasArea(const VDPath& path) {
  return std::ranges::any_of(path.GetComponents(), [](const VDPathComponent& each) { return each.HasArea(true); });
}

PathSelectionKind GetSelectionKind(const VDPath& path) {
  if (path.GetComponents().empty()) return PathSelectionKind::kNothing;
  size_t subpaths = 0;
  // Counts every subpath of a selected component, whether or not its own knots are selected. Two
  // selected components with one subpath each make kSeveralSubPaths.
  for (const VDPathComponent& component : path.GetComponents())
    subpaths += component.IsSelected() ? component.GetSubPaths().size() : 0;
  if (subpaths == 0) return PathSelectionKind::kWholePath;
  return subpaths == 1 ? PathSelectionKind::kOneSubPath : PathSelectionKind::kSeveralSubPaths;
}
