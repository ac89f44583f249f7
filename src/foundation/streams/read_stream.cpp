/*
 * Decodes values from a window of bytes, begin_ to end_, in which next_ marks the next byte to
 * deliver. The window's place in the port is known by its end, end_position_, and the current
 * position follows from that less what is still buffered. Small reads come from the window; when
 * it runs short, ReadThrough or Refill first checks that enough bytes remain and then fetches
 * more. A streaming port instead gathers all that a request needs in the buffer, which grows for
 * it.
 */
#include "foundation/streams/read_stream.h"

#include <cstring>

#include "foundation/file_exceptions.h"

using NanoTrellis::UnicodeString;

// The buffer has at least one byte, since ReadAhead grows it by doubling and would never get
// beyond zero.
SReadStream::SReadStream(FilePort& port, std::endian order, uint64_t position, size_t buffer_size)
    : port_(&port),
      order_(order),
      streaming_(port.IsStreaming()),
      storage_(std::max<size_t>(buffer_size, 1)),
      length_(streaming_ ? 0 : port.GetLength()) {
  // SetPosition works from the window and end_position_, so both must be set before it.
  EmptyBuffer(0);
  SetPosition(position);
}

SReadStream::SReadStream(std::span<const uint8_t> bytes, std::endian order)
    : order_(order),
      begin_(bytes.data()),
      next_(begin_),
      end_(begin_ + bytes.size()),
      end_position_(bytes.size()),
      length_(bytes.size()) {}

void SReadStream::SetPosition(uint64_t position) {
  uint64_t begin_position = end_position_ - (end_ - begin_);
  if (position >= begin_position && position <= end_position_) {
    // Also goes back within the window, which a streaming port allows as well.
    next_ = begin_ + (position - begin_position);
  } else if (streaming_) {
    SkipStreaming(position);
  } else {
    if (position > length_) throw ReadOffEndException();
    EmptyBuffer(position);
  }
}

void SReadStream::Skip(uint64_t count) {
  if (count > UINT64_MAX - GetPosition()) throw ReadOffEndException();
  SetPosition(GetPosition() + count);
}

void SReadStream::SkipStreaming(uint64_t position) {
  if (position < GetPosition()) throw MiscDiskException();
  while (end_position_ < position) {
    // Dropping what is buffered makes the next call fetch new bytes, and it throws when the port
    // ends before `position`.
    next_ = end_;
    RequireRemaining(1);
  }
  next_ = end_ - (end_position_ - position);
}

void SReadStream::ReadAhead(uint64_t count) {
  size_t buffered = GetBuffered();
  if (buffered >= count) return;
  // Unread bytes move to the front, which gives up those already read: a streaming port can't go
  // back to them afterwards.
  std::memmove(storage_.data(), next_, buffered);
  for (size_t more = 1; more > 0 && buffered < count;) {
    if (buffered == storage_.size()) storage_.resize(2 * buffered);
    begin_ = next_ = storage_.data();
    // The window is valid again before the port is called, so an exception there loses no unread
    // byte.
    end_ = begin_ + buffered;
    more = port_->ReadAtPartial(end_position_, std::span(storage_).subspan(buffered));
    buffered += more;
    end_ += more;
    length_ = end_position_ += more;
  }
}

void SReadStream::UngetByte(uint8_t byte) {
  // The test itself steps back. A byte equal to the old one needs no writing, which spares the
  // copy of the caller's memory.
  if (next_ == begin_ || *--next_ == byte) return;
  const ptrdiff_t place = next_ - begin_;
  if (begin_ != storage_.data()) {  // the caller's memory isn't ours to write to
    storage_.assign(begin_, end_);
    begin_ = storage_.data();
    next_ = begin_ + place;
    end_ = begin_ + storage_.size();
  }
  storage_[size_t(place)] = byte;
}

void SReadStream::RequireRemaining(uint64_t count) {
  if (streaming_) ReadAhead(count);
  // The position never exceeds length_, so the difference can't wrap around.
  if (count > length_ - GetPosition()) throw ReadOffEndException();
}

void SReadStream::EmptyBuffer(uint64_t position) {
  begin_ = next_ = end_ = storage_.data();
  end_position_ = position;
}

void SReadStream::Refill() {
  // When reading from memory this always throws, as the window already ends at the length; port_,
  // which is null then, is never used.
  RequireRemaining(1);
  if (streaming_) return;
  std::span piece(storage_.data(), std::min<uint64_t>(storage_.size(), length_ - end_position_));
  port_->ReadAt(end_position_, piece);
  begin_ = next_ = piece.data();
  end_ = begin_ + piece.size();
  end_position_ += piece.size();
}

void SReadStream::ReadThrough(std::span<uint8_t> destination) {
  RequireRemaining(destination.size());
  // Everything asked for is buffered now, so ReadBytes copies it and doesn't come back here.
  if (streaming_) return ReadBytes(destination);
  size_t buffered = GetBuffered();
  std::copy_n(next_, buffered, destination.begin());
  next_ = end_;
  destination = destination.subspan(buffered);
  // With a buffer of 4096 bytes of which 100 are unread, a request for 3000 reads the other 2900
  // straight into the destination; one for 1000 refills the buffer and takes 900 from it.
  if (destination.size() > storage_.size() / 2) {
    port_->ReadAt(end_position_, destination);
    EmptyBuffer(end_position_ + destination.size());
  } else {
    Refill();
    ReadBytes(destination);
  }
}

uint32_t SReadStream::ReadOSType() {
  uint8_t code[4];
  ReadBytes(code);
  return LoadBig<uint32_t>(code);
}

std::vector<uint8_t> SReadStream::ReadBlock(uint64_t count) {
  RequireRemaining(count);
  std::vector<uint8_t> block(count);
  ReadBytes(block);
  return block;
}

std::string SReadStream::ReadText(uint64_t count) {
  std::vector<uint8_t> block = ReadBlock(count);
  return std::string(block.begin(), block.end());
}

uint32_t SReadStream::ReadCount(uint32_t least_size) {
  uint32_t count = ReadULong();
  // Multiplied in 64 bits: 0x40000000 things of 4 bytes would come to 0 in 32 bits and pass.
  RequireRemaining(uint64_t(count) * least_size);
  return count;
}

UnicodeString SReadStream::ReadUnicodeString() {
  std::u16string text(ReadCount(sizeof(char16_t)), u'\0');
  for (char16_t& unit : text) unit = ReadUShort();
  return UnicodeString(text.c_str());
}

std::string SReadStream::ReadCountedString() { return ReadText(ReadByte()); }

std::string SReadStream::ReadPaddedCountedString() {
  std::string text = ReadCountedString();
  // The length byte counts too: "ab" takes 3 bytes and has a filler, "abc" takes 4 and has none.
  if (text.size() % 2 == 0) ReadByte();
  return text;
}
