// The pieces that one rectangle cuts another into.
#pragma once

#include <array>
#include <cstddef>

#include "imaging/geometry/vrect.h"

// The cells with area of the 3 x 3 grid that `cut` makes of `rect`, row by row; `rect` whole when `cut` misses it.
class RectSplitIterator {
 public:
  RectSplitIterator(const VRect& rect, const VRect& cut);

  bool Next(VRect& piece, bool& is_inside);  // only the middle cell is inside `cut`

 private:
  std::array<int32_t, 4> rows_;
  std::array<int32_t, 4> columns_;
  size_t cell_ = 0;
};

// What `hole` leaves of `rect`: the strips to its left and right in their whole height, then above and below it. `rect`
// whole when `hole` misses it.
class RectDifferenceIterator {
 public:
  RectDifferenceIterator(const VRect& hole, const VRect& rect);

  bool Next(VRect& piece);

 private:
  std::array<VRect, 4> strips_{};
  size_t next_ = 0;
};
