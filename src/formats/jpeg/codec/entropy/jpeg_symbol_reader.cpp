#include "formats/jpeg/codec/entropy/jpeg_symbol_reader.h"

#include <algorithm>

namespace {
[[noreturn]] void FailAtEnd() { throw JpegError("the data of a scan end too early"); }
}  // namespace

void JpegBitReader::Refill() {
  if (bits_ < 0) FailAtEnd();
  if (end_ - next_ >= 4) {
    if (const uint32_t word = LoadBig<uint32_t>(next_); !HasFf(word)) {
      window_ |= uint64_t(word) << (32 - bits_);
      bits_ += 32;
      next_ += 4;
      return;
    }
  }
  while (bits_ < 32 && RefillByte()) continue;
}

// False at a marker and at the end.
bool JpegBitReader::RefillByte() {
  if (next_ == end_) return false;
  const uint8_t byte = *next_;
  if (byte == 0xFF) {
    while (end_ - next_ > 1 && next_[1] == 0xFF) ++next_;  // filling
    if (end_ - next_ == 1 || next_[1] != 0) return false;
    ++next_;
  }
  ++next_;
  window_ |= uint64_t(byte) << (56 - bits_);
  bits_ += 8;
  return true;
}

void JpegBitReader::PassRestartMarker() {
  Prepare();
  if (bits_ >= 8 || end_ - next_ < 2) throw JpegError("no restart marker where one belongs");
  next_ += 2;
  window_ = 0;
  bits_ = 0;
}

const uint8_t* JpegBitReader::Finish() {
  if (bits_ < 0) FailAtEnd();
  return next_;
}

HuffmanDecoder::HuffmanDecoder(const HuffmanTable& table) : symbols_(table.symbols) {
  static_cast<void>(HuffmanCodes(table));  // fails for a table that can't be
  uint32_t code = 0;
  int next = 0;
  for (int length = 1; length <= 16; ++length, code <<= 1) {
    offsets_[length] = next - int(code);
    for (int i = 0; i < table.counts[length - 1]; ++i, ++code, ++next) {
      if (length > kShortLength) continue;
      const int spare = kShortLength - length;
      std::fill_n(short_codes_.begin() + (code << spare), 1 << spare, Code{symbols_[size_t(next)], uint8_t(length)});
    }
    ends_[length] = code << (16 - length);
  }
}

uint8_t HuffmanDecoder::TakeLong(JpegBitReader& bits) const {
  const uint32_t window = bits.Peek16();
  int length = kShortLength + 1;
  while (length <= 16 && window >= ends_[length]) ++length;
  if (length > 16) throw JpegError("a code that no table holds");
  bits.Skip(length);
  return symbols_[size_t(offsets_[length] + int(window >> (16 - length)))];
}
