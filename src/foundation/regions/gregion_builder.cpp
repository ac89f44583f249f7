/*
 * Collects the rectangles of all rows in one list, whose tail from current_ on is the unfinished
 * row. AddRun extends that tail, and EndRows gives it its height or merges it into the rows above.
 */
#include "foundation/regions/gregion_builder.h"

#include <algorithm>

void GRegionBuilder::AddRun(int32_t left, int32_t right) {
  if (left >= right) return;
  // The size check keeps a row's first run from joining the last one of the row above.
  if (rects_.size() > current_ && rects_.back().right >= left) {
    rects_.back().right = std::max(rects_.back().right, right);
  } else {
    rects_.push_back({left, 0, right, 0});
  }
}

void GRegionBuilder::EndRows(int32_t top, int32_t bottom) {
  if (top >= bottom) rects_.resize(current_);
  if (rects_.size() == current_) return;
  if (RepeatsRowsAbove(top)) {
    rects_.resize(current_);
    // Equal runs ended as rows 0..2 and then 2..5 become one set of rectangles 0..5.
    for (size_t i = rows_above_; i < current_; ++i) rects_[i].bottom = bottom;
    return;
  }
  for (size_t i = current_; i < rects_.size(); ++i) {
    rects_[i].top = top;
    rects_[i].bottom = bottom;
  }
  rows_above_ = current_;
  current_ = rects_.size();
}

bool GRegionBuilder::RepeatsRowsAbove(int32_t top) const {
  const auto same_columns = [](const GRect& a, const GRect& b) { return a.left == b.left && a.right == b.right; };
  const auto above = rects_.begin() + rows_above_, current = rects_.begin() + current_;
  // Before the first finished row there is nothing to compare. A gap also prevents merging.
  return above != current && above->bottom == top && std::equal(above, current, current, rects_.end(), same_columns);
}

GRegion GRegionBuilder::Finish() {
  GRegion region;
  for (const GRect& rect : rects_) region.bounds_.UnionWith(rect);
  // A single rectangle is described by the bounds alone.
  if (rects_.size() > 1) region.rects_ = std::make_shared<const std::vector<GRect>>(std::move(rects_));
  *this = {};
  return region;
}
