/*
 * Reads and writes the pieces that pixel records have in common: rectangles in either edge order,
 * single rows in PackBits, and samples narrowed to bytes. The functions keep no state of their
 * own; the stream carries the position from one call to the next. Narrowing works in place, in the
 * caller's memory.
 */
#include "imaging/pixels/storage/stored_rows.h"

#include <algorithm>
#include <bit>

#include "foundation/exceptions.h"
#include "foundation/memory/scratch_memory.h"
#include "foundation/streams/read_stream.h"
#include "foundation/streams/write_stream.h"
#include "imaging/pixels/tiles/channel.h"
#include "imaging/suites/file/packbits.h"
#include "imaging/suites/sample_math.h"

namespace Tamarind {
namespace {

GRect InOrder(const GRect& rect, EdgeOrder order) {
  // Swapping twice gives the first rectangle back, so writing and reading share this. Left 1, top
  // 2, right 3, bottom 4 goes out top first as 2, 1, 4, 3.
  return order == EdgeOrder::kLeftFirst ? rect : GRect{rect.top, rect.left, rect.bottom, rect.right};
}

void NarrowWords(uint8_t* row, int32_t count, uint32_t maximum) {
  // Ascending order lets this work in place: byte x is written after the sample at 2x has been
  // read, and later samples start at 2x + 2 or beyond.
  for (int32_t x = 0; x < count; ++x) {
    const uint32_t sample = std::min<uint32_t>(LoadBig<uint16_t>(row + 2 * x), maximum);
    row[x] = Sample16To8(uint16_t((sample * kFull16 + maximum / 2) / maximum));
  }
}

void NarrowFloats(uint8_t* row, int32_t count) {
  for (int32_t x = 0; x < count; ++x) row[x] = SampleFloatTo8(std::bit_cast<float>(LoadBig<uint32_t>(row + 4 * x)));
}

}  // namespace

void WriteStoredRect(SWriteStream& stream, const GRect& rect, EdgeOrder order) {
  const GRect stored = InOrder(rect, order);
  for (const int32_t edge : {stored.left, stored.top, stored.right, stored.bottom}) stream.WriteLong(edge);
}

GRect ReadStoredRect(SReadStream& stream, EdgeOrder order) {
  // Braces guarantee that the four reads run from left to right.
  const GRect stored{stream.ReadLong(), stream.ReadLong(), stream.ReadLong(), stream.ReadLong()};
  return InOrder(stored, order);
}

bool AreSoundBounds(const GRect& bounds) {
  // Contains() comes first: inside these coordinates a side is at most 2^30, so the width and
  // height can't overflow.
  return kSoundCoordinates.Contains(bounds) &&
         (bounds.IsEmpty() || (bounds.Width() <= kMaxImageSide && bounds.Height() <= kMaxImageSide));
}

uint32_t GetPackedRowSize(std::span<const uint8_t> row) {
  uint32_t size = 0;
  FileSuite::PackBitsRowSizes(row.data(), &size, 1, int32_t(row.size()), 0);
  return size;
}

void WritePackedRow(SWriteStream& stream, std::span<const uint8_t> row) {
  StScratchBuffer packed(size_t(FileSuite::MaxPackBitsSize(int64_t(row.size()))));
  uint8_t* end = packed.data();
  FileSuite::PackBitsEncodeRows(row.data(), &end, 1, int32_t(row.size()), 0);
  stream.WriteBytes({packed.data(), end});
}

void ConvertRowsTo8Bit(int depth, const GRect& rect, uint8_t* base, ptrdiff_t row_bytes, uint32_t maximum) {
  if (depth == 8) return;
  // `maximum` is the divisor for 16 bits, so it can't be 0; for 32 bits it isn't used.
  NanoTrellis::Require((depth == 16 && maximum > 0) || depth == 32);
  for (int32_t y = 0; y < rect.Height(); ++y, base += row_bytes) {
    depth == 16 ? NarrowWords(base, rect.Width(), maximum) : NarrowFloats(base, rect.Width());
  }
}

}  // namespace Tamarind
