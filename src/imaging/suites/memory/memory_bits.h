// Planes of bits. A row's first pixel is the bit `bit_offset`, counted from the highest bit of its first byte; a set
// bit is black. Bits beside a rectangle stay as they are.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>

namespace MemorySuite {

void CopyBitsRect(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t source_bit_offset,
                  int32_t destination_bit_offset, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
// Rows and columns count the destination.
void TransposeBits(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                   int32_t source_bit_offset, int32_t destination_bit_offset, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes);

// --- In place

void ClearBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes);
void InvertBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes);
void MirrorBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset, ptrdiff_t row_bytes);  // sideways
void FlipBitsRect(uint8_t* bits, int32_t rows, int32_t columns, int32_t bit_offset,
                  ptrdiff_t row_bytes);  // upside down
// Fills the rectangle with copies of its top left tile.
void ReplicateTileBits(uint8_t* bits, int32_t bit_offset, int32_t rows, int32_t columns, int32_t tile_rows,
                       int32_t tile_columns, ptrdiff_t row_bytes);

// --- To and from uint8_t, uint16_t and float samples

// 0 or full scale.
template <class Sample>
void BitsToSamples(const uint8_t* source, Sample* destination, int32_t rows, int32_t columns, int32_t source_bit_offset,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
// What lies below half of full scale becomes black.
template <class Sample>
void ThresholdToBits(const Sample* source, uint8_t* destination, int32_t rows, int32_t columns,
                     int32_t destination_bit_offset, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// --- Single bits

bool TestAndClearBit(uint8_t* bits, int32_t index);

// How far behind `start` the first such bit among `count` lies.
std::optional<int32_t> FindSetBit(const uint8_t* bits, int32_t start, int32_t count);
std::optional<int32_t> FindClearBit(const uint8_t* bits, int32_t start, int32_t count);

}  // namespace MemorySuite
