#pragma once

#include <algorithm>

#include "foundation/streams/file_port.h"
#include "foundation/streams/write_stream.h"

// Port that stores nothing and remembers how far writing reached: tells the size of an encoded file without keeping
// it. Reading and changing its length fail an assertion.
class CountingPort : public FilePort {
 public:
  uint64_t GetLength() const override { return length_; }
  void SetLength(uint64_t length) override;
  void ReadAt(uint64_t offset, std::span<uint8_t> destination) override;
  void WriteAt(uint64_t offset, std::span<const uint8_t> source) override {
    length_ = std::max(length_, offset + source.size());
  }

 private:
  uint64_t length_ = 0;
};

// How many bytes `write` puts into the stream that it is called with.
template <class Write>
uint64_t CountWrittenBytes(const Write& write) {
  CountingPort counter;
  SWriteStream stream(counter, std::endian::big);
  write(stream);
  stream.Finish();
  return counter.GetLength();
}
