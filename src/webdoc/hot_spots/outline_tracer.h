// Finds the patches of covered pixels in a channel, and walks around them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/regions/grect.h"

namespace Tamarind {
class Channel;
}

// What holds the pixels of a patch together.
enum class PatchContact { kEdges, kEdgesOrCorners };

// Which pixels of a channel aren't 0, and how often a trace has come to each of them.
class CoveragePlane {
 public:
  explicit CoveragePlane(const Tamarind::Channel& channel);

  const GRect& GetBounds() const { return bounds_; }  // around all that was covered at first

  // 0 where nothing is covered, else 1 and the number of visits.
  uint8_t Get(GPoint point) const { return bounds_.Contains(point) ? pixels_[IndexOf(point)] : 0; }
  void Visit(GPoint covered);

  // Moves on in reading order until the point is covered; false when there is no such point.
  bool FindCovered(GPoint& point) const;
  // Uncovers a point and all that hang together with it. Answers their outermost coordinates.
  GRect ClearPatch(GPoint seed, PatchContact contact = PatchContact::kEdges);

 private:
  size_t IndexOf(GPoint point) const {
    return size_t(point.y - bounds_.top) * size_t(bounds_.Width()) + size_t(point.x - bounds_.left);
  }

  GRect bounds_;
  std::vector<uint8_t> pixels_;
};

// Walks clockwise along the outer pixels of a patch, from its first one in reading order until it is back there. It
// goes as straight as it can, and avoids where it has been. One that doesn't find back is cut off.
class COutlineTracer {
 public:
  COutlineTracer(CoveragePlane& plane, GPoint start);

  bool Next(GPoint& point);  // the start comes first, and not again

 private:
  void Step();

  CoveragePlane& plane_;
  GPoint start_;
  GPoint current_;
  uint8_t direction_;  // of the last move: clockwise, from 0 for up
  bool done_ = false;
  int64_t steps_ = 0;
  GRect bounds_;  // of the points so far
};

using TakeOutline = std::function<void(std::vector<GPoint> outline)>;

// Hands over the outline of each patch, in reading order, cut off at `max_points`. A trace crosses corners, though, and
// in a dithered area it would go around all of that for each of its dots: so this gives up, and answers false, after a
// few steps for each pixel of the plane.
bool TracePatches(CoveragePlane plane, size_t max_points, const TakeOutline& take);
// The same for patches that hang together by their corners, too. It follows their very rims, leaves out points evenly
// where there are too many, and takes linear time on any plane.
void TraceClusters(CoveragePlane plane, size_t max_points, const TakeOutline& take);

// Keeps of a closed outline the ends of the runs whose middle is within `tolerance` pixels of straight. An outline of
// a few points, or one that would keep less than three, stays as it is.
std::vector<GPoint> SimplifyOutline(const std::vector<GPoint>& outline, double tolerance);
