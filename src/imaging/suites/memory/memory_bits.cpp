/*
 * Works on rectangles of single bits that may begin and end anywhere in a byte, with bit 0 as the
 * highest of its byte. Where bits keep their place within the byte, ForBytes and ChangeBytes
 * handle up to eight at a time under a mask, so that neighbours outside the rectangle survive.
 * Where they move, PutBits sets them one by one. Rows run from the top down and bits from left to
 * right, an order that ReplicateTileBits depends on.
 */
#include "imaging/suites/memory/memory_bits.h"

#include <algorithm>
#include <bit>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace MemorySuite {
namespace {

// Calls `work(byte index, mask)` for the bytes that hold the bits from `first` on, until it answers false.
template <class Work>
void ForBytes(ptrdiff_t first, ptrdiff_t count, const Work& work) {
  const ptrdiff_t end = first + count;
  for (ptrdiff_t bit = first; bit < end; bit = (bit | 7) + 1) {
    // The bits of this byte behind the end. First 3 and count 10 give the masks 0x1F for byte 0
    // and 0xF8 for byte 1; a range within one byte is cut on both sides.
    const ptrdiff_t beyond = std::max<ptrdiff_t>((bit | 7) + 1 - end, 0);
    if (!work(bit >> 3, uint8_t(0xFF >> (bit & 7) & 0xFF << beyond))) return;
  }
}

// The bits of the rectangle become those of `change(row, byte index)`.
template <class Change>
void ChangeBytes(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes,
                 const Change& change) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    ForBytes(bit_offset, columns, [&](ptrdiff_t index, uint8_t mask) {
      uint8_t& byte = bits[row * row_bytes + index];
      // The change is worked out before the byte is stored, so it may read the same byte, as
      // InvertBitsRect does.
      byte = uint8_t((byte & ~mask) | (change(row, index) & mask));
      return true;
    });
  }
}

// The bits of the rectangle become `is_set(row, column)`, one after the other.
template <class IsSet>
void PutBits(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes,
             const IsSet& is_set) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) PutBit(bits + row * row_bytes, bit_offset + i, is_set(row, i));
  }
}

// Both may lie in the same byte, so the first bit is saved and each is written on its own.
void SwapBits(uint8_t* a, ptrdiff_t a_index, uint8_t* b, ptrdiff_t b_index) {
  const bool first = GetBit(a, a_index);
  PutBit(a, a_index, GetBit(b, b_index));
  PutBit(b, b_index, first);
}

// The exclusive or turns the bits looked for into ones: `skipped` is 0 to find set bits and 0xFF
// to find clear ones. The answer counts from `start`: with start 3 and a byte of 0x04, the bit
// found is 5 and the distance 2. It is empty when nothing is found or the count is below 1.
std::optional<int32_t> FindBit(const uint8_t* bits, int32_t start, int32_t count, uint8_t skipped) {
  std::optional<int32_t> distance;
  ForBytes(start, count, [&](ptrdiff_t index, uint8_t mask) {
    const auto found = uint8_t((bits[index] ^ skipped) & mask);
    if (found != 0) distance = int32_t(8 * index + std::countl_zero(found) - start);
    // Answering false ends the search, so a later byte can't replace the first hit.
    return found == 0;
  });
  return distance;
}

}  // namespace

void CopyBitsRect(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t source_bit_offset,
                  int32_t destination_bit_offset, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const ptrdiff_t shift = ptrdiff_t{source_bit_offset} - destination_bit_offset;
  // With offsets that differ by whole bytes, source and destination share their masks. Offsets 19
  // and 3 differ by 16, so destination byte 0 takes source byte 2. Being a multiple of 8, a
  // negative shift divides exactly too.
  if (shift % 8 == 0) {
    ChangeBytes(destination, rows, columns, destination_bit_offset, destination_row_bytes,
                [=](ptrdiff_t row, ptrdiff_t index) { return source[row * source_row_bytes + index + shift / 8]; });
  } else {
    PutBits(destination, rows, columns, destination_bit_offset, destination_row_bytes,
            [=](ptrdiff_t row, ptrdiff_t i) { return GetBit(source + row * source_row_bytes, source_bit_offset + i); });
  }
}

// Rows and columns are those of the destination, so the source has `columns` rows of `rows` bits.
// The two must not overlap, as bits would be overwritten before they are read.
void TransposeBits(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                   int32_t source_bit_offset, int32_t destination_bit_offset, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes) {
  PutBits(destination, rows, columns, destination_bit_offset, destination_row_bytes,
          [=](ptrdiff_t row, ptrdiff_t i) { return GetBit(source + i * source_row_bytes, source_bit_offset + row); });
}

void ClearBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes) {
  ChangeBytes(bits, rows, columns, bit_offset, row_bytes, [](ptrdiff_t, ptrdiff_t) { return 0; });
}

void InvertBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes) {
  ChangeBytes(bits, rows, columns, bit_offset, row_bytes,
              [=](ptrdiff_t row, ptrdiff_t index) { return ~bits[row * row_bytes + index]; });
}

void MirrorBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    uint8_t* line = bits + row * row_bytes;
    // Pairs are swapped from the outside in; with an odd number of columns the middle bit stays.
    for (ptrdiff_t i = 0; i < columns / 2; ++i) SwapBits(line, bit_offset + i, line, bit_offset + (columns - 1 - i));
  }
}

void FlipBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes) {
  for (ptrdiff_t row = 0; row < rows / 2; ++row) {
    uint8_t *upper = bits + row * row_bytes, *lower = bits + (rows - 1 - row) * row_bytes;
    ForBytes(bit_offset, columns, [=](ptrdiff_t index, uint8_t mask) {
      // Toggling the bits that differ swaps them under the mask and leaves the rest: 1100 and 1010
      // with the mask 0011 differ in 0010, and become 1110 and 1000. With an odd number of rows
      // the middle one stays.
      const auto differences = uint8_t((upper[index] ^ lower[index]) & mask);
      upper[index] ^= differences;
      lower[index] ^= differences;
      return true;
    });
  }
}

// Expects the first tile in the top left corner and spreads it in two steps: first to the right
// within the tile's rows, then these finished rows downwards.
void ReplicateTileBits(uint8_t* bits, int32_t bit_offset, int32_t rows, int32_t columns, int32_t tile_rows,
                       int32_t tile_columns, ptrdiff_t row_bytes) {
  if (rows < 1 || columns < 1 || tile_rows < 1 || tile_columns < 1) return;
  // Each copy reads what it has written a tile before.
  PutBits(bits, std::min(rows, tile_rows), columns - tile_columns, bit_offset + tile_columns, row_bytes,
          [=](ptrdiff_t row, ptrdiff_t i) { return GetBit(bits + row * row_bytes, bit_offset + i); });
  if (rows <= tile_rows) return;
  // The areas overlap on purpose: going down, each row reads one that is already complete. Equal
  // offsets make this a copy by bytes.
  CopyBitsRect(bits, bits + tile_rows * row_bytes, rows - tile_rows, columns, bit_offset, bit_offset, row_bytes,
               row_bytes);
}

template <class Sample>
void BitsToSamples(const uint8_t* source, Sample* destination, int32_t rows, int32_t columns, int32_t source_bit_offset,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    Sample* samples = PlaneRows{destination, destination_row_bytes}.Row(row);
    const uint8_t* bits = source + row * source_row_bytes;
    // A set bit is black, so it becomes 0 and a clear one full. ThresholdToBits follows the same
    // sense.
    for (ptrdiff_t i = 0; i < columns; ++i)
      samples[i] = GetBit(bits, source_bit_offset + i) ? Sample{} : SampleDepth<Sample>::kFull;
  }
}

template <class Sample>
void ThresholdToBits(const Sample* source, uint8_t* destination, int32_t rows, int32_t columns,
                     int32_t destination_bit_offset, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const PlaneRows samples{source, source_row_bytes};
  // A sample of exactly kHalf counts as light and gives a clear bit.
  PutBits(destination, rows, columns, destination_bit_offset, destination_row_bytes,
          [=](ptrdiff_t row, ptrdiff_t i) { return samples.Row(row)[i] < SampleDepth<Sample>::kHalf; });
}

INSTANTIATE_FOR_ALL_DEPTHS(BitsToSamples);
INSTANTIATE_FOR_ALL_DEPTHS(ThresholdToBits);

// Reading and clearing are separate steps, so this isn't atomic; threads that share the bits need
// a lock.
bool TestAndClearBit(uint8_t* bits, int32_t index) {
  const bool was_set = GetBit(bits, index);
  PutBit(bits, index, false);
  return was_set;
}

std::optional<int32_t> FindSetBit(const uint8_t* bits, int32_t start, int32_t count) {
  return FindBit(bits, start, count, 0);
}

std::optional<int32_t> FindClearBit(const uint8_t* bits, int32_t start, int32_t count) {
  return FindBit(bits, start, count, 0xFF);
}

}  // namespace MemorySuite
