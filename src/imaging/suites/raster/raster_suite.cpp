/*
 * Shrinks 8-bit planes by whole blocks, or enlarges them by repeating samples. The three
 * reductions share one walk that adds up each block and hands the sum to a small function, which
 * stores it, looks it up or turns it into a mean. `Table` lists the four procedures as a suite.
 */
#include "imaging/suites/raster/raster_suite.h"

#include <algorithm>
#include <array>

#include "imaging/suites/memory/memory_suite.h"

namespace RasterSuite {
namespace {

// Calls `take(sum, row, column)` for each block.
template <class Take>
void ForBlockSums(const uint8_t* source, int32_t rows, int32_t columns, ptrdiff_t row_bytes, int32_t width,
                  int32_t height, const Take& take) {
  // Rows and columns count blocks, so the source must hold `rows` times `height` rows of `columns`
  // times `width` samples.
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      take(MemorySuite::SumRect(source + row * height * row_bytes + i * width, height, width, row_bytes), row, i);
    }
  }
}

}  // namespace

void RastBlockSum(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t block_width,
                  int32_t block_height) {
  const auto keep = [=](int64_t sum, ptrdiff_t row, ptrdiff_t i) {
    destination[row * destination_row_bytes + i] = static_cast<uint8_t>(sum);
  };
  ForBlockSums(source, rows, columns, source_row_bytes, block_width, block_height, keep);
}

void RastBlockSumLookup(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t block_width,
                        int32_t block_height, std::span<const uint8_t> table) {
  // An empty table has no last entry to fall back on, and its size less 1 would wrap round.
  if (table.empty()) return;
  const auto look_up = [=](int64_t sum, ptrdiff_t row, ptrdiff_t i) {
    destination[row * destination_row_bytes + i] = table[std::min<size_t>(sum, table.size() - 1)];
  };
  ForBlockSums(source, rows, columns, source_row_bytes, block_width, block_height, look_up);
}

void RastMaskedBlockAverage(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows,
                            int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes,
                            ptrdiff_t mask_row_bytes, int32_t block_width, int32_t block_height) {
  const auto average = [=](int64_t sum, ptrdiff_t row, ptrdiff_t i) {
    const int64_t covered = mask[row * mask_row_bytes + i];
    // Without covered samples there is no mean, and the division below would be by 0.
    if (covered == 0) return;
    // Takes out the uncovered samples, which add 255 each. In a 2 by 2 block of 10, 20, 31 and 255
    // with 3 covered, the sum 316 becomes 61, and (61 + 1) / 3 gives 20.
    sum -= 255 * (int64_t{block_width} * block_height - covered);
    destination[row * destination_row_bytes + i] = static_cast<uint8_t>((sum + covered / 2) / covered);
  };
  ForBlockSums(source, rows, columns, source_row_bytes, block_width, block_height, average);
}

void RastReplicate(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t block_width,
                   int32_t block_height) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t copy = 0; copy < block_height; ++copy) {
      uint8_t* to = destination + (row * block_height + copy) * destination_row_bytes;
      // `fill_n` returns the end of what it wrote, so each run begins where the one before ended.
      for (ptrdiff_t i = 0; i < columns; ++i) to = std::fill_n(to, block_width, source[row * source_row_bytes + i]);
    }
  }
}

SuiteTable Table() {
  static const std::array table{AsSuiteProcedure(&RastBlockSum), AsSuiteProcedure(&RastBlockSumLookup),
                                AsSuiteProcedure(&RastMaskedBlockAverage), AsSuiteProcedure(&RastReplicate)};
  return table;
}

}  // namespace RasterSuite
