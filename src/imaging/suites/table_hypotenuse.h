#pragma once

#include <algorithm>
#include <cstdint>

#include "imaging/suites/shared_tables.h"

// The length of (a, b) without a root, to about one part in 400. Both are below 2^17.
inline uint32_t TableHypotenuse(uint32_t a, uint32_t b) {
  const uint32_t longer = std::max(a, b);
  return longer == 0 ? 0 : kHypotenuse[std::min(a, b) * 256 / longer] * longer >> 14;
}
