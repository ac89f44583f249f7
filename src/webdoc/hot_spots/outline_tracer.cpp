/*
 * Finds groups of covered pixels in a copy of a channel's coverage and turns each into a closed
 * list of points. Both trace functions repeat one cycle: find the next covered pixel in reading
 * order, walk around its patch, then clear the patch so that the search can move on. TracePatches
 * walks with COutlineTracer, which counts its visits in the plane and prefers new pixels, while
 * TraceClusters follows the rim by a fixed turning rule and leaves the plane alone until it
 * clears. SimplifyOutline works on a finished outline and needs no plane.
 */
#include "webdoc/hot_spots/outline_tracer.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>

#include "foundation/rounding.h"
#include "imaging/pixels/tiles/channel.h"

namespace {

// Directions run clockwise from 0 for up, so even ones are straight, odd ones diagonal, and adding
// 4 modulo 8 turns around. The tables below are indexed by them and must keep this order.
constexpr uint8_t kDirections = 8;
constexpr uint8_t kRight = 2;
constexpr GPoint kMoves[kDirections] = {{0, -1}, {1, -1}, {1, 0}, {1, 1}, {0, 1}, {-1, 1}, {-1, 0}, {-1, -1}};
// Where the outside lies for who arrives by a move.
constexpr GPoint kOutsides[kDirections] = {{-1, 0}, {-1, 0}, {0, -1}, {0, -1}, {1, 0}, {1, 0}, {0, 1}, {0, 1}};
// The moves to try after each move, the smallest turn first.
constexpr uint8_t kCandidates[kDirections][kDirections] = {
    {0, 7, 1, 2, 6, 5, 3, 4}, {1, 0, 2, 7, 3, 6, 4, 5}, {2, 1, 3, 0, 4, 7, 5, 6}, {3, 2, 4, 1, 5, 0, 6, 7},
    {4, 3, 5, 2, 6, 1, 7, 0}, {5, 4, 6, 3, 7, 2, 0, 1}, {6, 5, 7, 4, 0, 3, 1, 2}, {7, 6, 0, 5, 1, 4, 2, 3},
};

uint8_t FindFirstDirection(const CoveragePlane& plane, GPoint start) {
  for (uint8_t direction = 0; direction < kDirections; ++direction)
    if (plane.Get(start + kMoves[direction])) return direction;
  // A lone pixel has no neighbour, and any valid direction will do, as the first step then finds
  // no candidate.
  return kRight;
}

// The distance to the nearest whole point of the line.
double DistanceToLine(GPoint point, GPoint from, GPoint to) {
  // This also catches two equal ends, for which the division below would be by zero.
  if (from.y == to.y) return std::abs(point.y - from.y);
  if (from.x == to.x) return std::abs(point.x - from.x);
  const GPoint line = to - from, offset = point - from;
  // For the line from (0, 0) to (4, 2) and the point (2, 3), this is 14 / 20 = 0.7. The foot (2.8,
  // 1.4) is rounded to (3, 1), and the distance is the root of 5.
  const double along = (double(offset.x) * line.x + double(offset.y) * line.y) / double(line.SquaredLength());
  return point.DistanceTo({RoundToLong(from.x + along * line.x), RoundToLong(from.y + along * line.y)});
}

// The first move to a covered pixel, clockwise from where one came. From a lone pixel there is none.
std::optional<uint8_t> TurnToRim(const CoveragePlane& plane, GPoint point, uint8_t last_move) {
  // The search starts one turn past the way back and tries that way last. After a move to the
  // right (2) it begins with 7, up and to the left, and ends with 6.
  for (int turn = 1; turn <= kDirections; ++turn)
    if (const auto move = uint8_t((last_move + kDirections / 2 + turn) % kDirections); plane.Get(point + kMoves[move]))
      return move;
  return std::nullopt;
}

// Keeps the outside on its left, and so comes by no pixel more than four times.
std::vector<GPoint> FollowRim(const CoveragePlane& plane, GPoint start) {
  // The start is the first pixel in reading order, so its left neighbour is uncovered and one can
  // act as if arriving from there.
  const std::optional<uint8_t> first_move = TurnToRim(plane, start, kRight);
  if (!first_move) return {start};
  std::vector<GPoint> rim;
  GPoint point = start;
  // Being back at the start isn't enough, since a narrow patch can pass through it several times.
  // The walk is closed only when the same move would follow again.
  for (uint8_t move = *first_move; rim.empty() || point != start || move != *first_move;) {
    rim.push_back(point);
    point = point + kMoves[move];
    // There is a move here for certain, because the pixel just left is covered.
    move = *TurnToRim(plane, point, move);
  }
  return rim;
}

std::vector<GPoint> ThinOut(std::vector<GPoint> points, size_t max_points) {
  if (points.size() <= max_points) return points;
  // Ten points cut to four keep those at 0, 2, 5 and 7. No source lies before its target, so
  // working in place overwrites nothing that is still needed.
  for (size_t i = 0; i < max_points; ++i) points[i] = points[i * points.size() / max_points];
  points.resize(max_points);
  return points;
}

}  // namespace

CoveragePlane::CoveragePlane(const Tamarind::Channel& channel)
    : bounds_(channel.GetNonZeroBounds()), pixels_(size_t(bounds_.Area())) {
  if (pixels_.empty()) return;
  channel.ReadPixels(bounds_, pixels_.data(), bounds_.Width());
  // From here on 1 means covered and not yet visited.
  for (uint8_t& pixel : pixels_) pixel = pixel != 0;
}

void CoveragePlane::Visit(GPoint covered) {
  uint8_t& pixel = pixels_[IndexOf(covered)];
  // Wrapping around to 0 would make the pixel uncovered.
  if (pixel < 255) ++pixel;
}

bool CoveragePlane::FindCovered(GPoint& point) const {
  // The search includes the point itself, which must lie within the bounds unless the plane is
  // empty.
  const auto found =
      std::find_if(pixels_.begin() + ptrdiff_t(IndexOf(point)), pixels_.end(), [](uint8_t pixel) { return pixel; });
  if (found == pixels_.end()) return false;
  const ptrdiff_t index = found - pixels_.begin();
  point = bounds_.Origin() + GPoint{int32_t(index % bounds_.Width()), int32_t(index / bounds_.Width())};
  return true;
}

GRect CoveragePlane::ClearPatch(GPoint seed, PatchContact contact) {
  const int32_t beyond = contact == PatchContact::kEdges ? 0 : 1;
  GPoint low = seed, high = seed;
  std::vector<GPoint> runs{seed};  // a point of each run that waits
  while (!runs.empty()) {
    GPoint first = runs.back(), last = first;
    runs.pop_back();
    // Several points may wait for the same run, and an earlier one may have cleared it.
    if (!Get(first)) continue;
    while (Get({first.x - 1, first.y})) --first.x;
    while (Get({last.x + 1, last.y})) ++last.x;
    std::fill_n(&pixels_[IndexOf(first)], last.x - first.x + 1, uint8_t{0});
    low = low.Min(first);
    high = high.Max(last);
    // Puts one point for each run in the rows above and below on the list, its last within reach.
    // Under a run from 3 to 6 with 3, 4 and 6 covered, these are 4 and 6.
    for (const int32_t y : {first.y - 1, first.y + 1})
      for (int32_t x = first.x - beyond; x <= last.x + beyond; ++x)
        if (Get({x, y}) && (x == last.x + beyond || !Get({x + 1, y}))) runs.push_back({x, y});
  }
  return RectFromPoints(low, high);
}

COutlineTracer::COutlineTracer(CoveragePlane& plane, GPoint start)
    : plane_(plane), start_(start), current_(start), direction_(FindFirstDirection(plane, start)) {}

bool COutlineTracer::Next(GPoint& point) {
  constexpr int64_t kMaxStepsPerPixel = 10;
  ++steps_;
  if (done_) return false;
  point = current_;
  bounds_.UnionWith(RectFromPoints(current_, current_ + GPoint{1, 1}));
  // The limit grows with the box around the points so far: while that is 3 by 3, the 90th call
  // ends the walk.
  if (steps_ >= kMaxStepsPerPixel * bounds_.Area()) return false;
  Step();
  return true;
}

// A new pixel is best, then the start, then the pixel with the fewest visits.
void COutlineTracer::Step() {
  // Unvisited pixels score 0 to 7 by their turn, the start 8, and pixels visited once 16 to 23, so
  // the ranges never overlap.
  constexpr int kStartScore = kDirections, kScorePerVisit = 16;
  // The position is copied because current_ changes as soon as a candidate is accepted, while
  // later ones must still be measured from here.
  const GPoint from = current_;
  int best = INT_MAX;
  for (int entry = 0; entry < kDirections; ++entry) {
    const uint8_t direction = kCandidates[direction_][entry];  // which a better candidate changes on the way
    const GPoint candidate = from + kMoves[direction];
    const uint8_t value = plane_.Get(candidate);
    // A move counts only if it keeps an uncovered pixel on its outer side, which holds the walk to
    // the rim.
    if (value == 0 || plane_.Get(candidate + kOutsides[direction])) continue;
    const int score = candidate == start_ ? kStartScore : kScorePerVisit * (value - 1) + entry;
    if (score >= best) continue;
    best = score;
    current_ = candidate;
    direction_ = direction;
  }
  done_ = best == INT_MAX || current_ == start_;
  if (!done_) plane_.Visit(current_);
}

bool TracePatches(CoveragePlane plane, size_t max_points, const TakeOutline& take) {
  constexpr size_t kStepsOfAnyPlane = 1 << 20, kStepsPerPixel = 2;
  // All patches share this budget. A plane of 1000 by 1000 pixels gets 1048576 + 2000000 steps.
  size_t steps_left = kStepsOfAnyPlane + kStepsPerPixel * size_t(plane.GetBounds().Area());
  for (GPoint seed = plane.GetBounds().Origin(); plane.FindCovered(seed); plane.ClearPatch(seed)) {
    std::vector<GPoint> outline;
    COutlineTracer tracer(plane, seed);
    for (GPoint point; outline.size() < max_points && tracer.Next(point); outline.push_back(point))
      if (--steps_left == 0) return false;
    take(std::move(outline));
  }
  return true;
}

void TraceClusters(CoveragePlane plane, size_t max_points, const TakeOutline& take) {
  for (GPoint seed = plane.GetBounds().Origin(); plane.FindCovered(seed);) {
    take(ThinOut(FollowRim(plane, seed), max_points));
    // The rim also runs across corners, so the clearing must do so too, or the parts joined by a
    // corner would be traced again.
    plane.ClearPatch(seed, PatchContact::kEdgesOrCorners);
  }
}

// The start of an outline is no corner as such, so the walk goes on until it meets its first corner again.
std::vector<GPoint> SimplifyOutline(const std::vector<GPoint>& outline, double tolerance) {
  constexpr size_t kMinPoints = 11, kMinCorners = 3, kMaxLapsWithoutThem = 3;
  const size_t count = outline.size();
  if (count < kMinPoints) return outline;
  const auto at = [&](size_t index) { return outline[index % count]; };

  std::vector<GPoint> corners;
  // The indices run on past the count and at() wraps them, which lets a run cross the seam of the
  // outline.
  size_t anchor = 0, middle = 1, end = 2, first_corner = 0;
  while (corners.size() < kMinCorners || end <= count || end % count < first_corner) {
    if (corners.size() < kMinCorners && end >= kMaxLapsWithoutThem * count) return outline;
    if (DistanceToLine(at(middle), at(anchor), at(end)) <= tolerance) {
      // This is already the middle for the next end: with an anchor of 4 and an end of 10 it is 7,
      // halfway to 11.
      middle = anchor + (end - anchor + 1) / 2;
    } else {
      // The run up to the point before was still straight enough, so that point becomes a corner
      // and the next run starts from it.
      anchor = end - 1;
      middle = end;
      if (corners.empty()) first_corner = anchor % count;
      corners.push_back(at(anchor));
    }
    ++end;
  }
  return corners;
}
