// What the stored forms of pixels share.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "foundation/regions/grect.h"

class SReadStream;
class SWriteStream;

namespace Tamarind {

// Records disagree about the order of a rectangle's four 32-bit numbers.
enum class EdgeOrder { kLeftFirst, kTopFirst };
void WriteStoredRect(SWriteStream& stream, const GRect& rect, EdgeOrder order);
GRect ReadStoredRect(SReadStream& stream, EdgeOrder order);

// Whether pixels may be made over bounds that come from a file: no side too long, no edge near the last coordinate.
inline constexpr GRect kSoundCoordinates{-(1 << 29), -(1 << 29), 1 << 29, 1 << 29};
bool AreSoundBounds(const GRect& bounds);

// One row in PackBits.
uint32_t GetPackedRowSize(std::span<const uint8_t> row);
void WritePackedRow(SWriteStream& stream, std::span<const uint8_t> row);

// Turns rows of big-endian samples into bytes at the start of each row. Samples of 16 bits run from 0 to `maximum`,
// those of 32 bits are floats from 0 to 1; any other depth but 8 fails an assertion.
void ConvertRowsTo8Bit(int depth, const GRect& rect, uint8_t* base, ptrdiff_t row_bytes, uint32_t maximum = 32768);

// Passes over the record that ImageTileArray::Read() would read.
void SkipTileArrayRecord(SReadStream& stream);

}  // namespace Tamarind
