#pragma once

#include <cstdint>

#include "imaging/suites/row_loops.h"

// Each pixel becomes the middle one of the square of `radius` pixels around it, which must be readable. The time for a
// pixel doesn't grow with the radius.
void TakeWindowMedian(PlaneRows<const uint8_t> source, PlaneRows<uint8_t> destination, int32_t rows, int32_t columns,
                      int32_t radius);

// The bin in which the sample of this rank lies; the rank then counts from that bin's first sample.
template <class Count>
int32_t FindRank(const Count* bins, uint32_t& rank) {
  int32_t bin = 0;
  for (; bins[bin] <= rank; ++bin) rank -= bins[bin];
  return bin;
}
