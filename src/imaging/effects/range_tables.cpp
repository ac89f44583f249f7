/*
 * Finds the range of levels that the samples fill in each histogram, and gives levels inside it
 * the full value and those beyond it less or nothing. Applying the six tables takes their minimum,
 * so a pixel counts only as far as its bytes and their differences all fit.
 */
#include "imaging/effects/range_tables.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr int64_t kInRange = 127;

// How many levels from one end hold no more than `outliers` samples together; 255 at most.
template <class Iterator>
int64_t CountOutlyingLevels(Iterator count, double outliers) {
  // With -1 from both ends and no fuzz, the range runs from -1 to 256 and takes in every level.
  if (outliers < 0) return -1;
  int64_t levels = 0;
  // Counts of 0, 0, 3, 5 with 3 outliers give 3 levels, as the sum only passes 3 at the fourth.
  // Stopping at 255 keeps the iterator on the last level at the latest.
  for (double sum = *count; sum <= outliers && levels < 255; sum += *++count) ++levels;
  return levels;
}

}  // namespace

uint64_t SumHistogram(const LevelHistogram& histogram) {
  return std::accumulate(histogram.begin(), histogram.end(), uint64_t{0});
}

RangeTable BuildRangeTable(const LevelHistogram& histogram, int32_t fuzz, int32_t ramp_max, double fraction,
                           bool use_ramp) {
  RangeTable table;
  table.fill(kInRange);
  const uint64_t total = SumHistogram(histogram);
  if (total == 0) return table;

  const double outliers = std::round(static_cast<double>(total) * fraction);
  const int64_t lower = CountOutlyingLevels(histogram.begin(), outliers) - fuzz;
  const int64_t upper = 255 - CountOutlyingLevels(histogram.rbegin(), outliers) + fuzz;
  const int64_t ramp = use_ramp ? int64_t{ramp_max} + 1 : 1;
  for (int64_t level = 0; level < 256; ++level) {
    // Zero or negative inside the range. With a ramp_max of 255 the ramp is 256, so a distance of
    // 1 gives 255 * 127 / 256 = 126 and one of 128 gives 63; without a ramp even a distance of 1
    // gives 0.
    const int64_t distance = level < lower ? lower - level : level - upper;
    if (distance > 0) table[size_t(level)] = uint8_t(distance < ramp ? (ramp - distance) * kInRange / ramp : 0);
  }
  return table;
}

ColourRangeTables BuildColourRangeTables(const ColourRangeHistograms& histograms, int32_t fuzz, double fraction,
                                         bool use_ramp) {
  ColourRangeTables tables;
  for (size_t i = 0; i < 3; ++i) {
    tables[i] = BuildRangeTable(histograms[i], fuzz, 255, fraction, use_ramp);
    // Differences are stored halved, so their fuzz and ramp are halved too.
    tables[i + 3] = BuildRangeTable(histograms[i + 3], fuzz / 2, 128, fraction, use_ramp);
  }
  return tables;
}

void ApplyColourRangeTables(PlaneRows<const uint8_t> pixels, PlaneRows<uint8_t> mask, int32_t rows, int32_t columns,
                            const ColourRangeTables& tables) {
  // Adding 256 first keeps the unsigned sum from wrapping: it lies between 1 and 511, and its half
  // is a valid index. Bytes 10 and 20 give 246 / 2 = 123.
  const auto difference = [](size_t a, size_t b) { return (256 + a - b) / 2; };
  for (int32_t y = 0; y < rows; ++y) {
    const uint8_t* pixel = pixels.Row(y);
    uint8_t* const levels = mask.Row(y);
    for (int32_t x = 0; x < columns; ++x, pixel += 4) {
      const uint8_t c0 = pixel[0], c1 = pixel[1], c2 = pixel[2];
      levels[x] = std::min({tables[0][c2], tables[1][c1], tables[2][c0], tables[3][difference(c2, c1)],
                            tables[4][difference(c1, c0)], tables[5][difference(c0, c2)]});
    }
  }
}
