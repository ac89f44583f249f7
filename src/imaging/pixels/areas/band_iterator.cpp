#include "imaging/pixels/areas/band_iterator.h"

#include <algorithm>

BandIterator::BandIterator(const PixelPlane& plane, const VRect& rect, int32_t step, bool of_columns)
    : rest_(rect),
      of_columns_(of_columns),
      chunk_size_(of_columns ? plane.chunk_width : plane.chunk_height),
      step_(step > 0 ? step : chunk_size_) {
  // A margin before the plane belongs to its first chunk.
  const int64_t origin = GetPlaneOrigin(plane).Coordinate(of_columns);
  chunk_end_ = origin + ((rect.TopLeft().Coordinate(of_columns) - origin) / chunk_size_ + 1) * chunk_size_;
}

bool BandIterator::Next(VRect& band) {
  Finish();
  if (rest_.IsEmpty()) return false;

  int32_t& start = of_columns_ ? rest_.left : rest_.top;
  const int64_t limit = rest_.BottomRight().Coordinate(of_columns_);
  const int64_t end = std::min({int64_t{start} + step_, chunk_end_, limit});
  if (end == chunk_end_) chunk_end_ += chunk_size_;
  if (reports_progress_) progress_step_.emplace(double(end - start) / double(limit - start));

  band = rest_;
  start = (of_columns_ ? band.right : band.bottom) = int32_t(end);
  return true;
}

void BandIterator::Finish() {
  if (progress_step_) progress_step_->Close();
}
