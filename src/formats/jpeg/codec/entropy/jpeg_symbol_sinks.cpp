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
  MakeBytes(true);
  bytes_.push_back(0xFF);
  bytes_.push_back(uint8_t(int(JpegMarker::kRestart0) + (interval - 1) % kMarkers));
}

void SymbolWriter::StartBehind(const SymbolWriter& part, const SymbolCounter& symbols) {
  uint32_t bits = uint32_t(part.first_bit_);
  for (int slot = 0; slot < kMaxHuffmanSlots; ++slot)
    for (int symbol = 0; symbol < 256; ++symbol) {
      bits += symbols.dc[slot][symbol] * uint32_t(dc[slot][uint8_t(symbol)].length + symbol);
      bits += symbols.ac[slot][symbol] * uint32_t(ac[slot][uint8_t(symbol)].length + (symbol & 15));
    }
  first_bit_ = pending_bits_ = bits % 8;
}

void SymbolWriter::FinishPart(bool ends_interval) {
  MakeBytes(ends_interval);
  words_ = std::vector<uint32_t>();  // frees them
}

void SymbolWriter::AppendTo(std::vector<uint8_t>& scan) const {
  auto next = bytes_.begin();
  if (first_bit_ > 0) {
    scan.back() |= *next++;
    if (scan.back() == 0xFF) scan.push_back(0);
  }
  scan.insert(scan.end(), next, bytes_.end());
}

void SymbolWriter::MakeBytes(bool ends_interval) {
  const int missing = -pending_bits_ & 7;
  PutBits(ends_interval ? (1u << missing) - 1 : 0, missing);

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
