#include "imaging/pixels/planes/tile_iterator.h"

#include <algorithm>

#include "imaging/pixels/planes/plane_array.h"

namespace {

int32_t EndOfTile(int32_t start, int32_t origin, int32_t size, int32_t limit) {
  return size > 0 ? std::min(limit, GridCeil(int64_t{start} + 1, origin, size)) : limit;
}

}  // namespace

TileIterator::TileIterator(const VRect& rect, const PixelPlane* plane, bool reports_progress)
    : bounds_(plane ? IntersectRect(rect, GetPlaneBounds(*plane)) : rect),
      origin_(plane ? GetPlaneOrigin(*plane) : VPoint{}),
      tile_size_(plane ? VPoint{plane->chunk_height, plane->chunk_width} : VPoint{}),
      next_(bounds_.TopLeft()),
      reports_progress_(reports_progress && VDProgressScope::HasCurrent()),
      remaining_area_(bounds_.Area()) {}

TileIterator::TileIterator(const VRect& rect, const PlaneArray& planes, bool reports_progress)
    : TileIterator(rect, planes.FirstPlane(), reports_progress) {}

bool TileIterator::Next(VRect& tile) {
  EndTileProgress();
  if (bounds_.IsEmpty() || next_.v >= bounds_.bottom) return false;

  tile = VRect::FromCorners(next_, {EndOfTile(next_.v, origin_.v, tile_size_.v, bounds_.bottom),
                                    EndOfTile(next_.h, origin_.h, tile_size_.h, bounds_.right)});
  next_ = tile.right < bounds_.right ? VPoint{tile.top, tile.right} : VPoint{tile.bottom, bounds_.left};
  if (reports_progress_) step_.emplace(double(tile.Area()) / double(remaining_area_));
  remaining_area_ -= tile.Area();
  return true;
}

void TileIterator::EndTileProgress() {
  if (step_) step_->Close();
}
