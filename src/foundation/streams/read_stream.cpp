#include "foundation/streams/read_stream.h"

#include "foundation/file_exceptions.h"

using NanoTrellis::UnicodeString;

SReadStream::SReadStream(FilePort& port, std::endian order, uint64_t position, size_t buffer_size)
    : port_(&port), order_(order), storage_(std::max<size_t>(buffer_size, 1)), length_(port.GetLength()) {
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
    next_ = begin_ + (position - begin_position);
  } else {
    if (position > length_) throw ReadOffEndException();
    EmptyBuffer(position);
  }
}

void SReadStream::Skip(uint64_t count) {
  RequireRemaining(count);
  SetPosition(GetPosition() + count);
}

void SReadStream::RequireRemaining(uint64_t count) {
  if (count > GetRemaining()) throw ReadOffEndException();
}

void SReadStream::EmptyBuffer(uint64_t position) {
  begin_ = next_ = end_ = storage_.data();
  end_position_ = position;
}

void SReadStream::Refill() {
  RequireRemaining(1);
  std::span piece(storage_.data(), std::min<uint64_t>(storage_.size(), length_ - end_position_));
  port_->ReadAt(end_position_, piece);
  begin_ = next_ = piece.data();
  end_ = begin_ + piece.size();
  end_position_ += piece.size();
}

void SReadStream::ReadThrough(std::span<uint8_t> destination) {
  RequireRemaining(destination.size());
  size_t buffered = GetBuffered();
  std::copy_n(next_, buffered, destination.begin());
  next_ = end_;
  destination = destination.subspan(buffered);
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
  if (text.size() % 2 == 0) ReadByte();
  return text;
}
