#include "formats/jpeg/codec/entropy/jpeg_symbol_sinks.h"

#include <cstring>
#include <limits>

#include "formats/jpeg/codec/jpeg_codec.h"

void SymbolCounter::Add(const SymbolCounter& other) {
  const auto add = [](SymbolCounts& counts, const SymbolCounts& more) {
    for (size_t i = 0; i < counts.size(); ++i) {
      CheckJpeg(int64_t(counts[i]) + more[i] <= std::numeric_limits<int32_t>::max(), "too many symbols");
      counts[i] += more[i];
    }
  };
  for (int slot = 0; slot < kMaxHuffmanSlots; ++slot) {
    add(dc[slot], other.dc[slot]);
    add(ac[slot], other.ac[slot]);
  }
}

void SymbolWriter::PutRestart(int interval) {
  constexpr int kMarkers = 8;
  EndInterval();
  bytes_.push_back(0xFF);
  bytes_.push_back(uint8_t(int(JpegMarker::kRestart0) + interval % kMarkers));
}

void SymbolWriter::Append(const SymbolWriter& next) {
  bytes_.insert(bytes_.end(), next.bytes_.begin(), next.bytes_.end());
  for (uint32_t word : next.words_) PutBits(word, 32);
  PutBits(uint32_t(next.pending_ & ((uint64_t(1) << next.pending_bits_) - 1)), next.pending_bits_);
}

std::vector<uint8_t> SymbolWriter::Finish() {
  EndInterval();
  return std::move(bytes_);
}

void SymbolWriter::EndInterval() {
  const int fill = -pending_bits_ & 7;
  PutBits((1u << fill) - 1, fill);

  // Moved aside, since the compiler must assume that a byte stored changes every member.
  std::vector<uint8_t> bytes = std::move(bytes_);
  size_t size = bytes.size();
  bytes.resize(size + words_.size() * 4 + words_.size() / 8 + 16);
  const auto put = [&](uint8_t byte) {
    bytes[size++] = byte;
    if (byte == 0xFF) bytes[size++] = 0;
  };
  for (uint32_t word : words_) {
    if (size + 8 > bytes.size()) bytes.resize(bytes.size() + words_.size() + 8);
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
  bytes_ = std::move(bytes);
  words_.clear();
}
