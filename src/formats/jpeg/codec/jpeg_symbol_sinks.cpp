#include "formats/jpeg/codec/jpeg_symbol_sinks.h"

#include <cstring>

#include "formats/jpeg/codec/jpeg_codec.h"

std::vector<uint8_t> SymbolWriter::Finish() {
  const int fill = -pending_bits_ & 7;
  PutBits((1u << fill) - 1, fill);

  std::vector<uint8_t> bytes(words_.size() * 4 + words_.size() / 8 + 16);
  size_t size = 0;
  const auto put = [&](uint8_t byte) {
    bytes[size++] = byte;
    if (byte == 0xFF) bytes[size++] = 0;
  };
  for (uint32_t word : words_) {
    if (size + 8 > bytes.size()) bytes.resize(bytes.size() * 2);
    if (HasFf(word)) {
      for (int shift = 24; shift >= 0; shift -= 8) put(uint8_t(word >> shift));
    } else {
      const uint32_t big_endian = std::endian::native == std::endian::little ? __builtin_bswap32(word) : word;
      std::memcpy(&bytes[size], &big_endian, 4);
      size += 4;
    }
  }
  bytes.resize(size + 8);
  for (; pending_bits_ > 0; pending_bits_ -= 8) put(uint8_t(pending_ >> (pending_bits_ - 8)));
  bytes.resize(size);
  return bytes;
}
