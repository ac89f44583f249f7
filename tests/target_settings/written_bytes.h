/*
 * Writes a record to a port in memory and returns a copy of its bytes, for tests to read back or
 * alter.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "foundation/streams/memory_port.h"
#include "foundation/streams/write_stream.h"

// What a record writes of itself, big-endian.
template <class Record>
std::vector<uint8_t> GetWrittenBytes(const Record& record) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  record.Write(stream);
  stream.Finish();
  return {port.GetBlock()->GetBytes().begin(), port.GetBlock()->GetBytes().end()};
}
