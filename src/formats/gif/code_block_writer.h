#pragma once

#include <array>
#include <cstdint>

#include "foundation/streams/write_stream.h"

// Packs LZW codes, least significant bit first, into the data blocks of a GIF image.
class CodeBlockWriter {
 public:
  explicit CodeBlockWriter(SWriteStream& out) : out_(out) {}

  void Put(uint32_t code, int bits) {
    pending_ |= code << pending_bits_;
    pending_bits_ += bits;
    for (; pending_bits_ >= 8; pending_bits_ -= 8, pending_ >>= 8) PutByte(uint8_t(pending_));
  }

  // Writes the last partial byte and the empty block that ends the image.
  void Finish() {
    if (pending_bits_ > 0) PutByte(uint8_t(pending_));
    WriteBlock();
    if (size_ > 0) {
      size_ = 0;
      WriteBlock();
    }
  }

 private:
  void PutByte(uint8_t byte) {
    block_[size_++] = byte;
    if (size_ < block_.size()) return;
    WriteBlock();
    size_ = 0;
  }

  void WriteBlock() {
    out_.WriteByte(uint8_t(size_));
    out_.WriteBytes(std::span(block_).first(size_));
  }

  SWriteStream& out_;
  uint32_t pending_ = 0;
  int pending_bits_ = 0;
  std::array<uint8_t, 255> block_;
  size_t size_ = 0;
};

// Takes codes like a CodeBlockWriter, but only adds up their bits.
class CodeCounter {
 public:
  void Put(uint32_t, int bits) { bits_ += uint64_t(bits); }
  uint64_t GetBits() const { return bits_; }

 private:
  uint64_t bits_ = 0;
};
