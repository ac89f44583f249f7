#pragma once

#include <algorithm>
#include <cstddef>
#include <span>

// Each sample becomes the last, in the order of `is_before`, of `window` samples from itself on, `step` apart. The
// window doubles with every pass. The last (window - 1) * step samples have no full window and are left undefined.
template <class Sample, class Order>
void TakeWindowExtreme(std::span<Sample> samples, ptrdiff_t step, ptrdiff_t window, Order is_before) {
  auto count = static_cast<ptrdiff_t>(samples.size());
  Sample* const data = samples.data();
  for (ptrdiff_t reached = 1; reached < window;) {
    const ptrdiff_t more = std::min(reached, window - reached);
    const ptrdiff_t ahead = more * step;
    count -= ahead;
#pragma GCC ivdep  // reads ahead of what it writes
    for (ptrdiff_t i = 0; i < count; ++i) data[i] = std::max(data[i], data[i + ahead], is_before);
    reached += more;
  }
}
