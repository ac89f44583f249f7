#pragma once

#include <algorithm>
#include <cstdint>

#include "foundation/random.h"
#include "foundation/tick_clock.h"

// Spreads a running number over all positive ones. Seeds grow with time, so that documents edited one after the other
// don't meet each other's IDs when slices or image maps are copied between them.
class IDSequence {
 public:
  int32_t Next() {
    seed_ = std::max(seed_, uint64_t(GetTicks()));
    return NextMinimalStandard(int32_t(seed_++ % kMinimalStandardModulus));
  }

 private:
  uint64_t seed_ = 0;
};
