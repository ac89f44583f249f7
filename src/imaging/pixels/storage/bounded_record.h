#pragma once

#include <vector>

#include "foundation/file_exceptions.h"
#include "foundation/streams/read_stream.h"
#include "imaging/pixels/storage/unknown_format.h"

// Calls `read` with a stream over the next `length` bytes, and leaves `stream` behind them however many it took. A
// record that wants more than its length, or a length that the file doesn't have, is of an unknown format.
template <class Read>
auto ReadBoundedRecord(SReadStream& stream, uint64_t length, Read read) {
  try {
    const std::vector<uint8_t> bytes = stream.ReadBlock(length);
    SReadStream record(bytes, stream.GetByteOrder());
    return read(record);
  } catch (const ReadOffEndException&) {
    ThrowUnknownLayeredFormat();
  }
}
