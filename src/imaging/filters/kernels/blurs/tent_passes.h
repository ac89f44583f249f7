// A blur whose weights fall in a straight line from r at the pixel to 0 at the distance r, by two running sums: along
// the rows into 16 bits (levels times 256), then down the columns. What lies outside the source counts as 0.
//
// Three positions walk along a line, r apart: the leading, the centre and the trailing one. A step takes the samples of
// those that are inside the source, and the caller counts how many steps of each sort follow each other.
#pragma once

#include <array>

#include "imaging/filters/kernels/kernel_area.h"

namespace FilterSuite {

// For a source longer than 2 r. Without output: L, LC. With output: L, LC, LCT, CT, T.
using TentCounts = std::array<int32_t, 7>;
// For a shorter one. Without output: L, none, LC, C, none. With output: L, LC, none, C, none, CT, T.
using ShortTentCounts = std::array<int32_t, 12>;

// `Counts` is one of the two. The divisor is r * r, the scale 2^20 / (r * r).
template <class Counts>
void TentRowPass(PlaneRows<const uint8_t> source, PlaneRows<uint16_t> destination, int32_t rows, const Counts& counts,
                 int32_t divisor);
template <class Counts>
void TentColumnPass(PlaneRows<const uint16_t> source, PlaneRows<uint16_t> destination, int32_t columns,
                    const Counts& counts, int32_t divisor);
template <class Counts>
void TentColumnPassTo8(PlaneRows<const uint16_t> source, PlaneRows<uint8_t> destination, int32_t columns,
                       const Counts& counts, int32_t scale);
template <class Counts>
void TentColumnPassInverted(PlaneRows<const uint16_t> source, PlaneRows<uint8_t> destination, int32_t columns,
                            const Counts& counts, int32_t scale, int32_t factor);

// White minus the blurred level, times a factor in 16.16.
uint8_t InvertedCurveSample(int64_t sum, int32_t scale, int32_t factor);

}  // namespace FilterSuite
