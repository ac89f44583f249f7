#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <exception>
#include <span>
#include <string_view>
#include <vector>

#include "foundation/byte_order.h"
#include "foundation/streams/file_port.h"
#include "foundation/text/unicode_string.h"

// Writes numbers, texts and bytes to a port through a buffer. The last bytes reach the port with Finish(), which every
// success must call: the destructor only cleans up, since it couldn't report a full disk. The port must outlive the
// stream.
class SWriteStream {
 public:
  static constexpr size_t kBufferSize = 4096;

  SWriteStream(FilePort& port, std::endian order, uint64_t position = 0, size_t buffer_size = kBufferSize);
  SWriteStream(const SWriteStream&) = delete;
  SWriteStream& operator=(const SWriteStream&) = delete;
  ~SWriteStream();

  void Finish();                 // hands everything written so far to the port; writing may go on
  void Flush();                  // the same, and the port brings it to the medium
  void Discard() { used_ = 0; }  // gives up what Finish() would hand over

  std::endian GetByteOrder() const { return order_; }
  uint64_t GetPosition() const { return buffer_position_ + used_; }
  void SetPosition(uint64_t position);  // may lie behind the end: the next write extends the port

  void WriteByte(uint8_t byte) {
    if (used_ == buffer_.size()) Finish();
    buffer_[used_++] = byte;
  }
  void WriteBoolean(bool value) { WriteByte(value); }
  void WriteShort(int16_t value) { WriteNumber(uint16_t(value)); }
  void WriteLong(int32_t value) { WriteNumber(uint32_t(value)); }
  void WriteLongLong(int64_t value) { WriteNumber(uint64_t(value)); }
  void WriteFloat(float value) { WriteNumber(std::bit_cast<uint32_t>(value)); }
  void WriteDouble(double value) { WriteNumber(std::bit_cast<uint64_t>(value)); }
  void WriteOSType(uint32_t code);  // first character first, whatever the byte order

  void WriteBytes(std::span<const uint8_t> bytes) {
    if (bytes.size() > buffer_.size() - used_) return WriteThrough(bytes);
    std::copy(bytes.begin(), bytes.end(), buffer_.begin() + used_);
    used_ += bytes.size();
  }
  void WriteZeros(uint64_t count);
  void WriteCString(std::string_view text);  // its characters alone
  void WriteDecimalText(int32_t value);
  void WriteCount(uint64_t count);  // 32 bits; fails for a count that doesn't fit

  void WriteUnicodeString(const NanoTrellis::UnicodeString& text);         // a count of units, then the units
  void WriteUnicodeStringWithNul(const NanoTrellis::UnicodeString& text);  // the same with a closing 0 unit
  // A length byte, then the text, which may have 255 bytes; padded with a 0 to an even number of bytes altogether.
  void WriteCountedString(std::string_view text);
  void WritePaddedCountedString(std::string_view text);

  // Writes a 32-bit number over bytes written before; the position stays.
  void OverwriteLong(uint64_t position, uint32_t value);

 private:
  template <class Number>
  void WriteNumber(Number number) {
    uint8_t bytes[sizeof number];
    order_ == std::endian::little ? StoreLittle(bytes, number) : StoreBig(bytes, number);
    WriteBytes(bytes);
  }

  void WriteThrough(std::span<const uint8_t> bytes);

  FilePort& port_;
  std::endian order_;
  std::vector<uint8_t> buffer_;
  size_t used_ = 0;
  uint64_t buffer_position_;  // where in the port the buffer's first byte goes
  int failures_in_flight_ = std::uncaught_exceptions();
};

// The text as UTF-8, without a length or a terminator.
inline void WriteNativeText(std::u16string_view text, SWriteStream& stream) {
  stream.WriteCString(NanoTrellis::UTF16ToUTF8(text));
}

// A 32-bit length in front of data whose length isn't known yet. Every success must call Close(), which fills it in.
class StWriteLengthMarker {
 public:
  explicit StWriteLengthMarker(SWriteStream& stream) : stream_(stream), position_(stream.GetPosition()) {
    stream_.WriteLong(0);
  }
  StWriteLengthMarker(const StWriteLengthMarker&) = delete;
  StWriteLengthMarker& operator=(const StWriteLengthMarker&) = delete;

  uint64_t GetCount() const { return stream_.GetPosition() - position_ - 4; }  // bytes written after the length
  void PadToFour() { stream_.WriteZeros(-GetCount() & 3); }
  void Close();  // fails for a length of more than 32 bits
  ~StWriteLengthMarker();

 private:
  SWriteStream& stream_;
  uint64_t position_;
  bool closed_ = false;
  int failures_in_flight_ = std::uncaught_exceptions();
};
