/*
 * Shrinks planes by averaging boxes of samples. One pair of procedures takes a list of box lengths
 * and works along the rows or down the columns; a third averages equal blocks of 8-bit samples
 * that may lie apart. The pair shares `Mean`, which decides how totals are rounded.
 */
#include <array>
#include <numeric>
#include <type_traits>

#include "imaging/suites/instantiate.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/resample/resample_suite.h"
#include "imaging/suites/row_loops.h"

namespace ResampleSuite {
namespace {

template <class Sample>
using Total =
    std::conditional_t<sizeof(Sample) == 1, uint32_t, std::conditional_t<sizeof(Sample) == 2, uint64_t, float>>;

template <class Sample>
Sample Mean(Total<Sample> total, uint32_t count, bool by_reciprocal) {
  if constexpr (std::is_same_v<Sample, float>) {
    return total * (1.0f / float(count));
  } else {
    // Adding half the count rounds to the nearest. The reciprocal is cut to a whole number of
    // 2^-24ths, so it can fall one short of the division: ten samples with the total 95 make 100
    // here, which gives 9 by the reciprocal and 10 by division. The product fits 32 bits, since
    // the total is at most 255.5 times the count.
    total += count / 2;
    return Sample(sizeof(Sample) == 1 && by_reciprocal ? total * ((1u << 24) / count) >> 24 : total / count);
  }
}

template <class Sample>
void AverageRows(PlaneRows<const Sample> source, int32_t count, Sample* destination, ptrdiff_t columns) {
  // Blocks of columns let the totals live in a small fixed array, however wide the plane is.
  constexpr ptrdiff_t kBlock = 256;
  for (ptrdiff_t start = 0; start < columns; start += kBlock) {
    const auto width = size_t(std::min(kBlock, columns - start));
    std::array<Total<Sample>, kBlock> totals{};
    for (int32_t row = 0; row < count; ++row) {
      const Sample* samples = source.Row(row) + start;
      for (size_t i = 0; i < width; ++i) totals[i] += samples[i];
    }
    for (size_t i = 0; i < width; ++i) (destination + start)[i] = Mean<Sample>(totals[i], uint32_t(count), true);
  }
}

}  // namespace

template <class Sample>
void BoxReduceH(const Sample* source, Sample* destination, int32_t rows, int32_t columns, const int32_t* counts,
                ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const Sample* in = PlaneRows{source, source_row_bytes}.Row(row);
    Sample* out = PlaneRows{destination, destination_row_bytes}.Row(row);
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const int32_t count = counts[i];
      // A box without samples leaves its destination as it is and uses up no source.
      if (count < 1) continue;
      out[i] = Mean<Sample>(std::accumulate(in, in + count, Total<Sample>{}), uint32_t(count), count > 8);
      in += count;
    }
  }
}

template <class Sample>
void BoxReduceV(const Sample* source, Sample* destination, int32_t rows, int32_t columns, const int32_t* counts,
                ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  PlaneRows in{source, source_row_bytes};
  for (ptrdiff_t row = 0; row < rows; ++row) {
    if (counts[row] < 1) continue;
    AverageRows(in, counts[row], PlaneRows{destination, destination_row_bytes}.Row(row), columns);
    // The next box starts below the rows just used, so the counts together must not exceed the
    // rows of the source.
    in.base = in.Row(counts[row]);
  }
}

void BlockAverage8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_row_bytes,
                   ptrdiff_t destination_step, int32_t block_width, int32_t block_height) {
  // Also keeps `area`, the divisor below, from being 0.
  if (block_width < 1 || block_height < 1) return;
  const int64_t area = int64_t{block_width} * block_height;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const uint8_t* block = source + row * block_height * source_row_bytes + i * block_width * source_step;
      const int64_t total =
          MemorySuite::SumStridedRect(block, block_height, block_width, source_step, source_row_bytes);
      destination[row * destination_row_bytes + i * destination_step] = uint8_t((total + area / 2) / area);
    }
  }
}

INSTANTIATE_FOR_ALL_DEPTHS(BoxReduceH);
INSTANTIATE_FOR_ALL_DEPTHS(BoxReduceV);

}  // namespace ResampleSuite
