// Cuts a rectangle into bands of at most `step` rows or columns that don't cross the lines of a plane's chunks; a step
// of 0 is the chunk's size. Each band is a step of the current progress scope, which the next call closes.
#pragma once

#include <cstdint>
#include <optional>

#include "imaging/pixels/planes/pixel_plane.h"
#include "imaging/suites/progress_steps.h"

class BandIterator {
 public:
  bool Next(VRect& band);
  void Finish();  // for a walk that is left early

 protected:
  BandIterator(const PixelPlane& plane, const VRect& rect, int32_t step, bool of_columns);

 private:
  VRect rest_;
  bool of_columns_;
  int32_t chunk_size_;
  int32_t step_;
  int64_t chunk_end_;
  bool reports_progress_ = VDProgressScope::HasCurrent();
  std::optional<StVDProgressStep> progress_step_;
};

class RowBandIterator : public BandIterator {
 public:
  RowBandIterator(const PixelPlane& plane, const VRect& rect, int32_t step = 0)
      : BandIterator(plane, rect, step, false) {}
};

class ColumnBandIterator : public BandIterator {
 public:
  ColumnBandIterator(const PixelPlane& plane, const VRect& rect, int32_t step = 0)
      : BandIterator(plane, rect, step, true) {}
};
