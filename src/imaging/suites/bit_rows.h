// Single pixels in rows of bits. The first pixel of a byte is its highest bit; an index below 0 lies before the
// address.
#pragma once

#include <cstddef>
#include <cstdint>

constexpr uint8_t BitMask(ptrdiff_t index) { return uint8_t(0x80 >> (index & 7)); }

constexpr bool GetBit(const uint8_t* row, ptrdiff_t index) { return (row[index >> 3] & BitMask(index)) != 0; }

constexpr void PutBit(uint8_t* row, ptrdiff_t index, bool is_set) {
  uint8_t& byte = row[index >> 3];
  byte = uint8_t(is_set ? byte | BitMask(index) : byte & ~BitMask(index));
}

// Where inside its byte the sample `index` of `depth` bits begins.
constexpr int32_t BitOffset(int64_t index, int32_t depth) { return int32_t(index * depth & 7); }

// The bytes of so many samples of `depth` bits; not aligned.
constexpr int64_t PackedRowBytes(int64_t columns, int depth) { return (columns * depth + 7) >> 3; }
