#include "imaging/pixels/scaling/transpose.h"

#include <array>
#include <bit>
#include <cstring>

namespace {

// Exchanges the upper `bits` of each group in `low` with the lower ones in `high`.
void SwapGroups(uint64_t& low, uint64_t& high, int bits, uint64_t lower_groups) {
  const uint64_t change = (low >> bits ^ high) & lower_groups;
  high ^= change;
  low ^= change << bits;
}

// Turns eight rows of eight bytes, each in one number, into columns.
void TransposeBlock(std::array<uint64_t, 8>& rows) {
  for (size_t i : {0, 1, 2, 3}) SwapGroups(rows[i], rows[i + 4], 32, 0x00000000FFFFFFFF);
  for (size_t i : {0, 1, 4, 5}) SwapGroups(rows[i], rows[i + 2], 16, 0x0000FFFF0000FFFF);
  for (size_t i : {0, 2, 4, 6}) SwapGroups(rows[i], rows[i + 1], 8, 0x00FF00FF00FF00FF);
}

}  // namespace

void TransposeBytes(const uint8_t* source, ptrdiff_t source_row_bytes, int32_t rows, int32_t columns, uint8_t* result,
                    ptrdiff_t result_row_bytes) {
  static_assert(std::endian::native == std::endian::little);
  constexpr int32_t kBlock = 8;
  const int32_t whole_rows = rows / kBlock * kBlock, whole_columns = columns / kBlock * kBlock;
  for (int32_t y = 0; y < whole_rows; y += kBlock) {
    for (int32_t x = 0; x < whole_columns; x += kBlock) {
      std::array<uint64_t, kBlock> block;
      for (int32_t i = 0; i < kBlock; ++i)
        std::memcpy(&block[size_t(i)], source + (y + i) * source_row_bytes + x, kBlock);
      TransposeBlock(block);
      for (int32_t i = 0; i < kBlock; ++i)
        std::memcpy(result + (x + i) * result_row_bytes + y, &block[size_t(i)], kBlock);
    }
  }
  for (int32_t y = 0; y < rows; ++y) {
    for (int32_t x = y < whole_rows ? whole_columns : 0; x < columns; ++x) {
      result[x * result_row_bytes + y] = source[y * source_row_bytes + x];
    }
  }
}
