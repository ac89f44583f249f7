/*
 * Turns grey bytes into black and white and bitmaps back into grey. Ordered dither is the pattern
 * loop with a built-in tile of 8 by 8, followed by clearing the unused bits at the end of each
 * row. Error diffusion goes row by row through DiffuseRow, which keeps its errors in the caller's
 * buffer and writes whole bytes of 0 or 255, not bits. ReverseBits swaps the bit order within
 * bytes.
 */
#include "imaging/suites/bit_rows.h"
#include "imaging/suites/conversion/conversion_suite.h"
#include "imaging/suites/conversion/error_lines.h"
#include "imaging/suites/memory/memory_bits.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/noise/noise_ring.h"
#include "imaging/suites/sample_math.h"

namespace ConversionSuite {
namespace {

// The thresholds run from 4 to 252, so that with the test in GrayToBitmapPattern a grey of 0 sets
// every bit and one of 255 sets none.
constexpr uint8_t kOrderedDither8x8[8][8] = {
    {4, 130, 36, 161, 12, 138, 44, 169},  {193, 67, 224, 99, 201, 75, 232, 106},
    {52, 177, 20, 146, 59, 185, 28, 154}, {240, 114, 208, 83, 248, 122, 216, 91},
    {16, 142, 48, 173, 8, 134, 40, 165},  {205, 79, 236, 110, 197, 71, 228, 103},
    {63, 189, 32, 157, 55, 181, 24, 150}, {252, 126, 220, 95, 244, 118, 212, 87},
};

void DiffuseRow(const uint8_t* gray, uint8_t* destination, const ErrorLines<1>& errors, NoiseReader& noise) {
  errors.ForColumns([&](ptrdiff_t x) {
    uint8_t result = gray[x];
    const int wanted = errors.GetCarried(x) + result;
    // Pure black and white stay as they are, whatever error reaches them; that error is passed on
    // whole. The threshold lies between 96 and 159, and noise is used up only by the greys in
    // between.
    if (result != 0 && result != kFull8) {
      // A threshold that wavers breaks up the patterns of flat areas.
      result = wanted >= (int8_t(noise.Next()) >> 2) + 128 ? kFull8 : 0;
      noise.WrapAtEnd();
    }
    destination[x] = result;
    // The error is what the pixel should have been less what it became: 120 wanted and 0 written
    // hands on 120, while 255 written hands on -135.
    errors.Spread(wanted - result, x);
  });
}

}  // namespace

void BitmapToGrayReduced(const uint8_t* bits, uint8_t* gray, int32_t rows, int32_t columns, int32_t first_bit,
                         ptrdiff_t bit_row_bytes, ptrdiff_t gray_row_bytes, int32_t factor) {
  // A factor of 0 would divide by zero below.
  if (factor < 1) return;
  const int64_t area = int64_t{factor} * factor;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (int32_t i = 0; i < columns; ++i) {
      const int64_t white = MemorySuite::SumBitsRect(bits + row * factor * bit_row_bytes, factor, factor, bit_row_bytes,
                                                     first_bit + i * factor);
      // Half the area is added so that the mean is rounded, not cut off.
      gray[row * gray_row_bytes + i] = uint8_t((white + area / 2) / area);
    }
  }
}

void GrayToBitmapDiffusion(const uint8_t* gray, uint8_t* destination, int32_t rows, int32_t width, int32_t first_row,
                           ptrdiff_t gray_row_bytes, ptrdiff_t destination_row_bytes, int16_t* errors) {
  NoiseReader noise;
  for (ptrdiff_t row = 0; row < rows && width > 0; ++row) {
    // One noise reader serves all rows, so the noise goes on from row to row. Rows are numbered
    // from first_row, not from the start of this call.
    DiffuseRow(gray + row * gray_row_bytes, destination + row * destination_row_bytes, {errors, width, first_row + row},
               noise);
  }
}

void GrayToBitmapOrdered(const uint8_t* gray, uint8_t* bits, int32_t rows, int32_t columns, int32_t first_row,
                         int32_t first_column, ptrdiff_t gray_row_bytes, ptrdiff_t bit_row_bytes) {
  if (rows < 1 || columns < 1) return;
  GrayToBitmapPattern(gray, &kOrderedDither8x8[0][0], bits, rows, columns, first_row, first_column, 8, 8, 0,
                      gray_row_bytes, 8, bit_row_bytes);
  // Clears the bits from the last column to the end of its byte: for 13 columns -13 & 7 is 3,
  // which are bits 13 to 15.
  MemorySuite::ClearBitsRect(bits, rows, -columns & 7, columns, bit_row_bytes);
}

void GrayToBitmapPattern(const uint8_t* gray, const uint8_t* pattern, uint8_t* bits, int32_t rows, int32_t columns,
                         int32_t pattern_row, int32_t pattern_column, int32_t pattern_rows, int32_t pattern_columns,
                         int32_t first_bit, ptrdiff_t gray_row_bytes, ptrdiff_t pattern_row_bytes,
                         ptrdiff_t bit_row_bytes) {
  const VPlaneDesc<const uint8_t> tile{pattern, pattern_rows, pattern_row_bytes, pattern_columns};
  // With an empty tile nothing is written, and the bits keep what they held.
  for (ptrdiff_t row = 0; row < rows && !tile.IsEmpty(); ++row) {
    const uint8_t* thresholds = &tile.AtWrapped(pattern_row + row, 0);
    // The column is wrapped once at the start, as an offset into the tile's row; after that a
    // comparison is enough to go round.
    for (ptrdiff_t i = 0, x = &tile.AtWrapped(0, pattern_column) - pattern; i < columns; ++i) {
      PutBit(bits + row * bit_row_bytes, first_bit + i, gray[row * gray_row_bytes + i] + thresholds[x] <= kFull8);
      if (++x == pattern_columns) x = 0;
    }
  }
}

void ReverseBits(int32_t count, uint8_t* bytes) {
  for (ptrdiff_t i = 0; i < count; ++i) {
    int reversed = 0;
    // Bit 1 goes to bit 6 and bit 2 to bit 5, so 6 becomes 96.
    for (int bit = 0; bit < 8; ++bit) reversed |= (bytes[i] >> bit & 1) << (7 - bit);
    bytes[i] = uint8_t(reversed);
  }
}

}  // namespace ConversionSuite
