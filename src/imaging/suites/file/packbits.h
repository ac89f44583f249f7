// PackBits, the run-length code of rows. A packet begins with a signed byte h: from 0 on, h + 1 elements follow as they
// are; below 0, one element follows that stands for 1 - h of them.
//
// Decoders never read at or behind the end of their input nor write outside their room. They answer false for damaged
// data, and leave what they have written until then.
#pragma once

#include <cstddef>
#include <cstdint>

namespace FileSuite {

// The most bytes that a row of `width` bytes can be encoded to.
constexpr int64_t MaxPackBitsSize(int64_t width) { return width + (width + 127) / 128; }

// Each row goes to its own address, which moves behind what was written. No packet crosses a multiple of 128 bytes.
void PackBitsEncodeRows(const uint8_t* source, uint8_t** destinations, int32_t rows, int32_t width,
                        ptrdiff_t source_row_bytes);
// Adds to each row's size what `PackBitsEncodeRows` would write.
void PackBitsRowSizes(const uint8_t* source, uint32_t* sizes, int32_t rows, int32_t width, ptrdiff_t source_row_bytes);

// The same for rows of one value.
void PackBitsConstantRows(uint8_t value, uint8_t** destinations, int32_t rows, int32_t width);
void PackBitsConstantSizes(uint32_t* sizes, int32_t rows, int32_t width);

// Each row comes from its own address, and must end with a packet. The header -128 is skipped.
bool PackBitsDecodeRows(const uint8_t* const* sources, uint8_t* destination, int32_t rows, int32_t width,
                        ptrdiff_t destination_row_bytes, const uint8_t* source_end);

// Fills the room, which must end with a packet. The header -128 stands for 129 bytes.
bool PackBitsDecodeCounted(const uint8_t* source, uint8_t* destination, int32_t source_length,
                           int32_t destination_length);

// Elements of 16 bits, their bytes as they lie in memory; both addresses move on. The decoder cuts a last packet that
// is too long, takes -128 for 129 elements, and leaves the addresses when it fails.
void PackBitsEncode16(const uint16_t*& source, uint8_t*& destination, int32_t count);
bool PackBitsDecode16(const uint8_t*& source, uint16_t*& destination, int32_t count, const uint8_t* source_end);

}  // namespace FileSuite
