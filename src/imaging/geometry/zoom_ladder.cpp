/*
 * Finds the neighbor of a zoom by binary search, so the ladder must stay in ascending order.
 */
#include "imaging/geometry/zoom_ladder.h"

#include <algorithm>
#include <array>

namespace {

constexpr auto kLadder = std::to_array<double>(
    {kMinZoom, 0.015,   0.02, 0.03, 0.04, 0.05, 1.0 / 16, 1.0 / 12, 1.0 / 8, 1.0 / 6, 1.0 / 4, 1.0 / 3,
     1.0 / 2,  2.0 / 3, 1,    2,    3,    4,    5,        6,        7,       8,       12,      kMaxZoom});

}  // namespace

double GetNextZoomIn(double zoom) {
  // Strictly above, so a zoom on a step moves on: 0.5 gives 2/3, and 16 stays at 16.
  const auto above = std::ranges::upper_bound(kLadder, zoom);
  return above == kLadder.end() ? kMaxZoom : *above;
}

double GetNextZoomOut(double zoom) {
  const auto not_below = std::ranges::lower_bound(kLadder, zoom);
  return not_below == kLadder.begin() ? kMinZoom : *(not_below - 1);
}
