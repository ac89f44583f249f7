#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "foundation/byte_order.h"
#include "foundation/streams/file_port.h"
#include "foundation/streams/mem_block.h"
#include "foundation/text/unicode_string.h"

// Reads numbers, texts and bytes from a port through a buffer, or straight from memory. It never reads past the end:
// what lacks bytes raises ReadOffEndException, and a count that the file can't hold fails before anything is allocated.
// A streaming port is read ahead as far as that takes, and going back behind the buffer raises MiscDiskException. The
// port or the memory must outlive the stream.
class SReadStream {
 public:
  static constexpr size_t kBufferSize = 4096;

  SReadStream(FilePort& port, std::endian order, uint64_t position = 0, size_t buffer_size = kBufferSize);
  SReadStream(std::span<const uint8_t> bytes, std::endian order);
  SReadStream(const MemBlock& block, std::endian order) : SReadStream(block.GetBytes(), order) {}
  SReadStream(const SReadStream&) = delete;
  SReadStream& operator=(const SReadStream&) = delete;

  std::endian GetByteOrder() const { return order_; }
  uint64_t GetPosition() const { return end_position_ - GetBuffered(); }
  uint64_t GetLength() {
    if (streaming_) ReadAhead(UINT64_MAX);
    return length_;
  }
  uint64_t GetRemaining() { return GetLength() - GetPosition(); }
  void SetPosition(uint64_t position);  // the end is allowed, what lies behind it isn't
  void Skip(uint64_t count);

  uint8_t ReadByte() {
    if (next_ == end_) Refill();
    return *next_++;
  }
  uint8_t PeekByte() {
    if (next_ == end_) Refill();
    return *next_;
  }
  void UngetByte(uint8_t byte);  // takes the place of the byte read last; the source doesn't change
  bool ReadBoolean() { return ReadByte() != 0; }

  int16_t ReadShort() { return int16_t(ReadNumber<uint16_t>()); }
  uint16_t ReadUShort() { return ReadNumber<uint16_t>(); }
  int32_t ReadLong() { return int32_t(ReadNumber<uint32_t>()); }
  uint32_t ReadULong() { return ReadNumber<uint32_t>(); }
  int64_t ReadLongLong() { return int64_t(ReadNumber<uint64_t>()); }
  float ReadFloat() { return std::bit_cast<float>(ReadNumber<uint32_t>()); }
  double ReadDouble() { return std::bit_cast<double>(ReadNumber<uint64_t>()); }
  uint32_t ReadOSType();  // a four-character code: first character first, whatever the byte order

  void ReadBytes(std::span<uint8_t> destination) {
    if (destination.size() > GetBuffered()) return ReadThrough(destination);
    std::copy_n(next_, destination.size(), destination.begin());
    next_ += destination.size();
  }
  std::vector<uint8_t> ReadBlock(uint64_t count);  // fails before allocating when fewer bytes are left
  std::string ReadText(uint64_t count);            // likewise

  // A 32-bit count of things that take at least `least_size` bytes each; fails when so many can't follow.
  uint32_t ReadCount(uint32_t least_size = 1);

  // A count of units, then the units; the text ends at its first 0 unit.
  NanoTrellis::UnicodeString ReadUnicodeString();
  std::string ReadCountedString();        // a length byte, then the text
  std::string ReadPaddedCountedString();  // the same, filled up to an even number of bytes

 private:
  template <class Number>
  Number ReadNumber() {
    uint8_t bytes[sizeof(Number)];
    ReadBytes(bytes);
    return order_ == std::endian::little ? LoadLittle<Number>(bytes) : LoadBig<Number>(bytes);
  }

  size_t GetBuffered() const { return size_t(end_ - next_); }
  void RequireRemaining(uint64_t count);
  void ReadThrough(std::span<uint8_t> destination);
  void Refill();                   // an empty buffer, with at least one byte
  void ReadAhead(uint64_t count);  // of a streaming port: until so many bytes are buffered, or it ends
  void SkipStreaming(uint64_t position);
  void EmptyBuffer(uint64_t position);

  FilePort* port_ = nullptr;  // none when reading from memory: the buffer then holds everything
  std::endian order_;
  bool streaming_ = false;
  std::vector<uint8_t> storage_;
  const uint8_t* begin_ = nullptr;
  const uint8_t* next_ = nullptr;
  const uint8_t* end_ = nullptr;
  uint64_t end_position_;  // where in the port the byte after the buffer stands
  uint64_t length_;        // of a streaming port: as far as it was read
};
