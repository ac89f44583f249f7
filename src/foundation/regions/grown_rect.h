#pragma once

#include <algorithm>
#include <cstdint>

#include "foundation/regions/grect.h"

// With `margin` more pixels on every side, as far as coordinates go. A negative margin shrinks it, perhaps to nothing.
constexpr GRect GrownBy(const GRect& rect, int32_t margin) {
  const auto limit = [](int64_t edge) { return int32_t(std::clamp<int64_t>(edge, INT32_MIN, INT32_MAX)); };
  const int64_t by = margin;
  return {limit(rect.left - by), limit(rect.top - by), limit(rect.right + by), limit(rect.bottom + by)};
}
