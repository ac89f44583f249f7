// A distortion as a chain of passes, each of which moves samples along one axis only.
#pragma once

#include <cstdint>
#include <variant>
#include <vector>

#include "imaging/geometry/perspective_map.h"
#include "imaging/geometry/quarter_turns.h"

// All lines are mapped alike.
struct PerspectiveLaw {
  Interval source;
  Interval target;
  double weight0 = 1;  // how large things look at both ends
  double weight1 = 1;

  Perspective GetPerspective() const { return PerspectiveRatio(weight0, weight1); }
  double Map(double x) const { return PerspectiveMap(x, source, target, GetPerspective()); }
};

// Each line is stretched between two straight edges.
struct TrapezoidLaw {
  Interval lines;       // two of them, after the shift
  Interval start_edge;  // where the source's start comes to on both
  Interval end_edge;
  Interval source;

  double Map(double line, double x) const {
    return Remap(source, {Remap(lines, start_edge, line), Remap(lines, end_edge, line)}, x);
  }
};

struct DistortPass {
  bool horizontal = true;  // its lines are rows
  int32_t shift = 0;       // of the lines, across them
  std::variant<PerspectiveLaw, TrapezoidLaw> law;

  FloatPoint MapPoint(FloatPoint point) const;
  VRect MapRect(const VRect& rect) const;                                 // rounded, but never to nothing
  VRect ClipToSource(const VRect& rect, const VRect& destination) const;  // to the lines that come there
};

// What a program writes: a rectangle for each pass, of which the last is the area.
struct DistortPlan {
  std::vector<VRect> steps;
  VRect area;
};

struct PassProgram {
  Orientation orientation;          // comes first
  VRect frame;                      // in which it mirrors
  std::vector<DistortPass> passes;  // four at most

  FloatPoint Orient(FloatPoint point) const;
  VRect Orient(const VRect& rect) const;
  FloatPoint MapPoint(FloatPoint point) const;
  VRect MapRect(const VRect& rect) const;

  // No step holds more than the source reaches and the destination needs.
  DistortPlan PlanSteps(const VRect& source, const VRect& destination) const;
};
