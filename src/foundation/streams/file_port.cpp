/*
 * Port operations built on the virtual reads, writes and length calls alone, so they work for any
 * port that can be read at a position.
 */
#include "foundation/streams/file_port.h"

#include <algorithm>
#include <vector>

#include "foundation/exceptions.h"

namespace {

constexpr uint64_t kCopyBufferSize = 16 << 10;

}  // namespace

void FilePort::CopyFrom(FilePort& source, uint64_t source_offset, uint64_t offset, uint64_t count) {
  std::vector<uint8_t> buffer(std::min(count, kCopyBufferSize));
  // From the end when the destination lies behind: what overlaps is then read before it is written over.
  bool forward = source_offset >= offset;
  for (uint64_t left = count; left > 0;) {
    std::span piece(buffer.data(), std::min<uint64_t>(left, buffer.size()));
    // Going backward with 40000 bytes, the pieces start at 23616, 7232 and 0; the last one holds
    // only 7232 bytes.
    uint64_t start = forward ? count - left : left - piece.size();
    source.ReadAt(source_offset + start, piece);
    WriteAt(offset + start, piece);
    left -= piece.size();
  }
}

bool FilePort::TestWritable() {
  uint64_t length = GetLength();
  uint8_t start[16] = {};
  ReadAt(0, std::span(start).first(std::min<uint64_t>(length, sizeof start)));
  bool writable = true;
  try {
    WriteAt(0, start);
  } catch (...) {
    writable = false;
  }
  // A port of 5 bytes has grown to 16 by the trial write, so it is cut back to 5.
  if (GetLength() != length) SetLength(length);
  return writable;
}

void CopyPortContents(FilePort& source, FilePort& destination) {
  destination.SetLength(source.GetLength());
  destination.CopyFrom(source, 0, 0, source.GetLength());
}
