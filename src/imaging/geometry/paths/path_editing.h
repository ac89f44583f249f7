// What an editor does to a path. Every operation answers a new value and leaves its argument as it is; the subpaths
// that it doesn't touch keep sharing their knots. An index out of range is an assertion failure, and so is taking the
// last knot from a subpath or the last subpath from a component.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/geometry/paths/vector_path.h"

// Whether a click replaces what was selected before.
enum class SelectMode { kAdd, kExclusive };

// --- Subpaths

VDSubPath ReplaceKnot(const VDSubPath& subpath, size_t index, const VDPathKnot& knot);
VDSubPath RemoveKnot(const VDSubPath& subpath, size_t index);
VDSubPath AppendKnot(const VDSubPath& open, const VDPathKnot& knot);
VDSubPath Concatenate(const VDSubPath& first_open, const VDSubPath& second_open);

// With `merge`, a last knot that lies on the first one becomes one with it.
VDSubPath CloseSubPath(const VDSubPath& subpath, bool merge);

// An open subpath of the knots from `first` up to `end`, which are counted as `GetKnot` does.
VDSubPath ExtractKnots(const VDSubPath& subpath, int32_t first, int32_t end);

VDSubPath Reversed(const VDSubPath& subpath);  // the same outline and selection, run the other way

// `with_segments` selects those on both sides of the knot too.
VDSubPath SelectKnot(const VDSubPath& subpath, size_t index, bool with_segments, SelectMode mode);
// The one behind the knot. A knot between two selected segments becomes selected.
VDSubPath SelectSegment(const VDSubPath& subpath, size_t index, SelectMode mode);

inline bool Touches(const VDSubPath& subpath, const FloatRect& rect) { return subpath.GetBounds().Touches(rect); }
double GetLength(const VDSubPath& subpath);  // in pixels, along the flattened outline

// --- Components

VDPathComponent WithOperation(const VDPathComponent& component, PathOperation operation);
VDPathComponent ReplaceSubPath(const VDPathComponent& component, size_t index, const VDSubPath& subpath);
VDPathComponent RemoveSubPath(const VDPathComponent& component, size_t index);

// Selects in one of the subpaths. The component becomes selected; the exclusive mode clears its other subpaths too.
VDPathComponent SelectKnot(const VDPathComponent& component, size_t subpath, size_t index, bool with_segments,
                           SelectMode mode);
VDPathComponent SelectSegment(const VDPathComponent& component, size_t subpath, size_t index, SelectMode mode);

// --- Paths

VDPath ReplaceComponent(const VDPath& path, size_t index, const VDPathComponent& component);
VDPath RemoveComponent(const VDPath& path, size_t index);
VDPath RemoveSubPath(const VDPath& path, size_t component, size_t subpath);  // a component goes with its last one
VDPath AppendComponents(const VDPath& path, const VDPath& other);

bool HasArea(const VDPath& path);  // whether any component can change a mask

// What a command would apply to: the subpaths of the selected components, or without any the whole path.
enum class PathSelectionKind { kNothing, kWholePath, kOneSubPath, kSeveralSubPaths };
PathSelectionKind GetSelectionKind(const VDPath& path);
