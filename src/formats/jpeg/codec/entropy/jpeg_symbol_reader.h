#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "formats/jpeg/codec/entropy/jpeg_huffman.h"
#include "formats/jpeg/codec/jpeg_codec.h"
#include "foundation/byte_order.h"

// Reads the bits of a scan, most significant first, up to the next marker. Bits behind it are 0 and may be looked at,
// but a scan that needs them fails.
class JpegBitReader {
 public:
  explicit JpegBitReader(std::span<const uint8_t> data) : next_(data.data()), end_(data.data() + data.size()) {}

  // Makes 32 bits ready for Peek16() and Take(): enough for a code and what belongs to it.
  void Prepare() {
    if (bits_ < 32) Refill();
  }
  uint32_t Peek16() const { return uint32_t(window_ >> 48); }
  void Skip(int count) {
    window_ <<= count;
    bits_ -= count;
  }
  uint32_t Take(int count) {
    const uint32_t bits = uint32_t(window_ >> 1 >> (63 - count));
    Skip(count);
    return bits;
  }
  bool ReadBit() {
    Prepare();
    return Take(1) != 0;
  }
  // A number whose first bit tells its sign: 1 for positive ones.
  int TakeSigned(int size) {
    const int bits = int(Take(size));
    return size > 0 && bits >> (size - 1) == 0 ? bits - (1 << size) + 1 : bits;
  }

  // Goes on behind the next marker, whatever its number; between it and the last bit read there must be no whole byte.
  void PassRestartMarker();
  // Where the bytes that weren't needed begin, at the latest at the next marker.
  const uint8_t* Finish();
  const uint8_t* GetPosition() const { return next_; }

 private:
  void Refill();
  bool RefillByte();

  uint64_t window_ = 0;  // the next bit on top
  int bits_ = 0;         // in the window; below 0 when more were taken than there are
  const uint8_t* next_;
  const uint8_t* end_;
};

// Finds the symbols of a Huffman table in the bits.
class HuffmanDecoder {
 public:
  HuffmanDecoder() = default;  // without codes: every symbol fails
  explicit HuffmanDecoder(const HuffmanTable& table);

  // The reader must be prepared.
  uint8_t Take(JpegBitReader& bits) const {
    const Code code = short_codes_[bits.Peek16() >> (16 - kShortLength)];
    if (code.length == 0) return TakeLong(bits);
    bits.Skip(code.length);
    return code.symbol;
  }

 private:
  struct Code {
    uint8_t symbol = 0;
    uint8_t length = 0;
  };
  static constexpr int kShortLength = 9;

  uint8_t TakeLong(JpegBitReader& bits) const;

  std::array<Code, 1 << kShortLength> short_codes_{};  // by the bits that follow
  std::array<uint32_t, 17> ends_{};                    // by length: 16 bits from here on are a longer code
  std::array<int, 17> offsets_{};                      // by length: from a code to its symbol
  std::vector<uint8_t> symbols_;
};
