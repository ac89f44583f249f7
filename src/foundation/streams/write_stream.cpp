/*
 * Collects encoded values in a buffer that stands for one unbroken run of the port starting at
 * buffer_position_. Finish hands that run over, and whatever would break it, such as a change of
 * position or a write too big for the space left, calls Finish first. The length marker builds on
 * this: it remembers where it put a zero and writes the real length over it in Close. A success
 * closes its markers first and finishes the stream last.
 */
#include "foundation/streams/write_stream.h"

#include <cassert>
#include <utility>

#include "foundation/exceptions.h"
#include "platform/text/text_bytes.h"

using NanoTrellis::Require;

// A success without its last step is a mistake of ours: sanitised builds stop at it, but no editor is to end for it.
#ifdef __SANITIZE_ADDRESS__
constexpr bool kInsistsOnLastStep = true;
#else
constexpr bool kInsistsOnLastStep = false;
#endif
using NanoTrellis::UnicodeString;

// At least one byte of buffer, because WriteByte stores into it right after emptying it.
SWriteStream::SWriteStream(FilePort& port, std::endian order, uint64_t position, size_t buffer_size)
    : port_(port), order_(order), buffer_(std::max<size_t>(buffer_size, 1)), buffer_position_(position) {}

SWriteStream::~SWriteStream() {
  // Compared with the count at construction, so that a stream made while another exception is
  // being handled by unwinding is still held to the rule.
  if (kInsistsOnLastStep)
    assert((used_ == 0 || std::uncaught_exceptions() > failures_in_flight_) && "a success must call Finish()");
}

void SWriteStream::Finish() {
  if (used_ == 0) return;
  // Emptied before writing: a failed stream holds nothing that a later call would write elsewhere.
  size_t pending = std::exchange(used_, 0);
  port_.WriteAt(buffer_position_, std::span(buffer_).first(pending));
  // Moves on only once the port has taken the bytes; after a failure the position is back at the
  // start of the lost run.
  buffer_position_ += pending;
}

void SWriteStream::Flush() {
  Finish();
  port_.Flush();
}

void SWriteStream::SetPosition(uint64_t position) {
  if (position == GetPosition()) return;
  Finish();
  buffer_position_ = position;
}

void SWriteStream::WriteThrough(std::span<const uint8_t> bytes) {
  Finish();
  // With a buffer of 4096 bytes holding 4000, 200 more are buffered after the 4000 have gone out,
  // while 3000 go straight to the port. The buffer is empty here, so WriteBytes can't return to
  // this method.
  if (bytes.size() > buffer_.size() / 2) {
    port_.WriteAt(buffer_position_, bytes);
    buffer_position_ += bytes.size();
  } else {
    WriteBytes(bytes);
  }
}

void SWriteStream::WriteOSType(uint32_t code) {
  uint8_t bytes[4];
  StoreBig(bytes, code);
  WriteBytes(bytes);
}

void SWriteStream::WriteZeros(uint64_t count) {
  while (count-- > 0) WriteByte(0);
}

void SWriteStream::WriteCString(std::string_view text) { WriteBytes(platform::AsBytes(text)); }

void SWriteStream::WriteDecimalText(int32_t value) { WriteCString(std::to_string(value)); }

void SWriteStream::WriteCount(uint64_t count) {
  Require(count <= UINT32_MAX);
  WriteLong(uint32_t(count));
}

void SWriteStream::WriteUnicodeString(const UnicodeString& text) {
  WriteCount(text.GetLength());
  for (char16_t unit : text.UTF16()) WriteShort(unit);
}

void SWriteStream::WriteUnicodeStringWithNul(const UnicodeString& text) {
  const std::u16string& units = text.UTF16();
  // A text that already ends in 0 gets no second one; an empty text becomes a count of 1 and a
  // single 0.
  if (!units.empty() && units.back() == 0) return WriteUnicodeString(text);
  WriteCount(units.size() + 1);
  for (char16_t unit : units) WriteShort(unit);
  WriteShort(0);
}

void SWriteStream::WriteCountedString(std::string_view text) {
  // Checked before the length byte goes out, so a text that is too long writes nothing.
  Require(text.size() <= UINT8_MAX);
  WriteByte(uint8_t(text.size()));
  WriteCString(text);
}

void SWriteStream::WritePaddedCountedString(std::string_view text) {
  WriteCountedString(text);
  if (text.size() % 2 == 0) WriteByte(0);
}

void SWriteStream::OverwriteLong(uint64_t position, uint32_t value) {
  // Taken before moving, as the way back. Bytes still buffered reach the port before the number
  // does, so it can't be overwritten by them.
  uint64_t end = GetPosition();
  SetPosition(position);
  WriteLong(value);
  SetPosition(end);
}

void StWriteLengthMarker::Close() {
  // The count runs up to the stream's present position, so that must be the end of the data.
  Require(GetCount() <= UINT32_MAX);
  stream_.OverwriteLong(position_, uint32_t(GetCount()));
  closed_ = true;
}

StWriteLengthMarker::~StWriteLengthMarker() {
  if (kInsistsOnLastStep)
    assert((closed_ || std::uncaught_exceptions() > failures_in_flight_) && "a success must call Close()");
}
