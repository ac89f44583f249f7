#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_huffman.h"

// Where the symbols of a scan go. A scan is walked the same way to count its symbols and to write them.

inline constexpr int kMaxHuffmanSlots = 4;

// Counts symbols for optimal tables.
struct SymbolCounter {
  std::array<SymbolCounts, kMaxHuffmanSlots> dc{};
  std::array<SymbolCounts, kMaxHuffmanSlots> ac{};

  void PutDc(int slot, int size, uint32_t) { ++dc[slot][size]; }
  void PutAc(int slot, int symbol, uint32_t, int) { ++ac[slot][symbol]; }
  void PutBits(uint32_t, int) {}
  void PutRestart(int) {}
  void FinishPart(bool) {}

  void Add(const SymbolCounter& other);  // raises a JpegError when a count would need all 32 bits
};

// Writes symbols as codes, most significant bit first.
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
    if (pending_bits_ < 32) return;
    pending_bits_ -= 32;
    words_.push_back(uint32_t(pending_ >> pending_bits_));
  }

  // Ends an interval, and begins the next with the marker of its number.
  void PutRestart(int interval);

  // A scan can be written in parts side by side. Each begins at the bit where the one before will end, as the symbols
  // say that are counted there.
  void StartBehind(const SymbolWriter& part, const SymbolCounter& symbols);
  void FinishPart(bool ends_interval);
  size_t CountBytes() const { return bytes_.size(); }
  void AppendTo(std::vector<uint8_t>& scan) const;  // joins the two halves of a byte

 private:
  // Makes bytes of the bits. The last one is filled up, with ones where an interval ends, and a byte FF is followed by
  // 00, so that no marker arises.
  void MakeBytes(bool ends_interval);

  void Put(HuffmanCodes::Code code, uint32_t extra, int extra_bits) {
    PutBits(uint32_t(code.bits) << extra_bits | extra, code.length + extra_bits);
  }

  int first_bit_ = 0;  // of the first byte
  uint64_t pending_ = 0;
  int pending_bits_ = 0;
  std::vector<uint32_t> words_;
  std::vector<uint8_t> bytes_;  // of the intervals before the words
};

// The size category of a value: the number of its bits without the sign.
inline int SizeOf(int value) { return 32 - std::countl_zero(uint32_t(value < 0 ? -value : value)); }

// The bits behind a size: the value, or for negative ones the value less one.
inline uint32_t ExtraBits(int value, int size) { return uint32_t(value + (value >> 31)) & ((1u << size) - 1); }
