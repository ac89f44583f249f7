#pragma once

#include <cstdint>
#include <vector>

#include "foundation/regions/gregion.h"

// Makes a region row by row, from the top, and in each row from the left: add the runs of a row, then end it.
class GRegionBuilder {
 public:
  // The columns left <= x < right of the row being made; unites with the run before when they touch.
  void AddRun(int32_t left, int32_t right);
  // Ends `bottom` - `top` rows that all hold the runs added since the last end.
  void EndRows(int32_t top, int32_t bottom);
  GRegion Finish();

 private:
  bool RepeatsRowsAbove(int32_t top) const;

  std::vector<GRect> rects_;
  size_t rows_above_ = 0;  // where the rectangles of the rows above begin
  size_t current_ = 0;     // and those of the row being made
};
