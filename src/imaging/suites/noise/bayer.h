#pragma once

#include <cstdint>

// The order, 0 to 63, in which an ordered dither of 8 x 8 turns pixels on; it repeats in all directions.
constexpr int BayerRank(int64_t row, int64_t column) {
  int rank = 0;
  for (int bit = 0; bit < 3; ++bit) rank = 4 * rank + 2 * int((row ^ column) >> bit & 1) + int(row >> bit & 1);
  return rank;
}
