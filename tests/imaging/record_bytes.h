// Big-endian records, spelled out field by field.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "foundation/streams/memory_port.h"
#include "foundation/streams/write_stream.h"

// Calls return the same object, so a chain begun on a temporary must be copied within its own
// expression.
struct RecordBytes {
  RecordBytes& Shorts(std::initializer_list<int> numbers) {
    // Keeps the low 16 bits, high byte first: -30 becomes FF E2, and 65535 gives the same bytes as
    // -1.
    for (int number : numbers) bytes.insert(bytes.end(), {uint8_t(number >> 8), uint8_t(number)});
    return *this;
  }
  RecordBytes& Longs(std::initializer_list<int64_t> numbers) {
    // Shorts cuts both halves to 16 bits, so 32768 becomes 00 00 80 00.
    for (int64_t number : numbers) Shorts({int(number >> 16), int(number)});
    return *this;
  }
  RecordBytes& Text(std::string_view text) {
    bytes.insert(bytes.end(), text.begin(), text.end());
    return *this;
  }
  RecordBytes& Repeat(int times, std::initializer_list<int> shorts) {
    while (times-- > 0) Shorts(shorts);
    return *this;
  }
  RecordBytes& Zeros(size_t count) {
    bytes.resize(bytes.size() + count);
    return *this;
  }

  std::vector<uint8_t> bytes;
};

std::vector<uint8_t> WrittenBy(const auto& write) {
  MemBlockPort port;
  SWriteStream stream(port, std::endian::big);
  write(stream);
  // Must come before the block is read.
  stream.Finish();
  const auto bytes = port.GetBlock()->GetBytes();
  // Copied out, because the port ends with this call.
  return {bytes.begin(), bytes.end()};
}
