#pragma once

#include <cstdint>
#include <optional>

#include "imaging/pixels/planes/pixel_plane.h"
#include "imaging/suites/progress_steps.h"

class PlaneArray;

// Walks the part of a plane inside a rectangle, chunk by chunk and row by row. Each chunk is a step of the current
// progress scope in proportion to its area, which the next call closes. Without a plane the rectangle is one tile.
//
//   TileIterator tiles(rect, plane);
//   for (VRect tile; tiles.Next(tile);) …
class TileIterator {
 public:
  TileIterator(const VRect& rect, const PixelPlane* plane, bool reports_progress = true);
  TileIterator(const VRect& rect, const CountedBlockRef& plane, bool reports_progress = true)
      : TileIterator(rect, plane.get(), reports_progress) {}
  TileIterator(const VRect& rect, const PlaneArray& planes, bool reports_progress = true);  // by the first one

  bool Next(VRect& tile);
  void EndTileProgress();  // for a walk that is left early

 private:
  VRect bounds_;
  VPoint origin_;     // of the grid
  VPoint tile_size_;  // 0 without a grid
  VPoint next_;
  bool reports_progress_;
  int64_t remaining_area_;
  std::optional<StVDProgressStep> step_;
};
