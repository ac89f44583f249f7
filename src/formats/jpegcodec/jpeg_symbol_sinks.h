#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <utility>
#include <vector>

#include "formats/jpegcodec/jpeg_huffman.h"

// Where the symbols of a scan go. A scan is walked the same way to count its symbols and to write them.

inline constexpr int kMaxHuffmanSlots = 4;

// Counts symbols for optimal tables.
struct SymbolCounter {
  std::array<SymbolCounts, kMaxHuffmanSlots> dc{};
  std::array<SymbolCounts, kMaxHuffmanSlots> ac{};

  void PutDc(int slot, int size, uint32_t) { ++dc[slot][size]; }
  void PutAc(int slot, int symbol, uint32_t, int) { ++ac[slot][symbol]; }
  void PutBits(uint32_t, int) {}
};

// Writes symbols as codes, most significant bit first; a byte FF is followed by 00, so that no marker arises.
class SymbolWriter {
 public:
  std::array<HuffmanCodes, kMaxHuffmanSlots> dc;
  std::array<HuffmanCodes, kMaxHuffmanSlots> ac;

  // A symbol, then the bits that belong to it.
  void PutDc(int slot, int size, uint32_t extra) { Put(dc[slot][uint8_t(size)], extra, size); }
  void PutAc(int slot, int symbol, uint32_t extra, int extra_bits) {
    Put(ac[slot][uint8_t(symbol)], extra, extra_bits);
  }
  void PutBits(uint32_t bits, int count) {
    pending_ = pending_ << count | bits;
    pending_bits_ += count;
    if (pending_bits_ >= 32) WriteWord();
  }

  // Fills the last byte with ones and hands the bytes out.
  std::vector<uint8_t> Finish() {
    const int fill = -pending_bits_ & 7;
    PutBits((1u << fill) - 1, fill);
    Reserve();
    for (; pending_bits_ > 0; pending_bits_ -= 8) WriteByte(uint8_t(pending_ >> (pending_bits_ - 8)));
    bytes_.resize(size_);
    size_ = 0;
    return std::exchange(bytes_, {});
  }

 private:
  void Put(HuffmanCodes::Code code, uint32_t extra, int extra_bits) {
    PutBits(uint32_t(code.bits) << extra_bits | extra, code.length + extra_bits);
  }

  void WriteWord() {
    Reserve();
    pending_bits_ -= 32;
    const uint32_t word = uint32_t(pending_ >> pending_bits_);
    if (HasFf(word)) {
      for (int shift = 24; shift >= 0; shift -= 8) WriteByte(uint8_t(word >> shift));
    } else {
      const uint32_t big_endian = std::endian::native == std::endian::little ? __builtin_bswap32(word) : word;
      std::memcpy(bytes_.data() + size_, &big_endian, 4);
      size_ += 4;
    }
  }

  void WriteByte(uint8_t byte) {
    bytes_[size_++] = byte;
    if (byte == 0xFF) bytes_[size_++] = 0;
  }

  void Reserve() {
    if (size_ + 16 > bytes_.size()) bytes_.resize(bytes_.size() * 2 + 4096);
  }

  uint64_t pending_ = 0;
  int pending_bits_ = 0;
  std::vector<uint8_t> bytes_;
  size_t size_ = 0;
};

// The size category of a value: the number of its bits without the sign.
inline int SizeOf(int value) { return 32 - std::countl_zero(uint32_t(value < 0 ? -value : value)); }

// The bits behind a size: the value, or for negative ones the value less one.
inline uint32_t ExtraBits(int value, int size) { return uint32_t(value + (value >> 31)) & ((1u << size) - 1); }
