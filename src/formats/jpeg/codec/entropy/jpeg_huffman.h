#pragma once

#include <array>
#include <cstdint>
#include <vector>

// A Huffman table as a DHT segment holds it: how many codes of each length, then the symbols in code order.
struct HuffmanTable {
  std::array<uint8_t, 16> counts{};
  std::vector<uint8_t> symbols;
};

// DC symbols are the size of a difference; AC symbols are run × 16 + size.
enum class SymbolKind { kDc, kAc };

inline constexpr int kMaxDcSize = 11;
inline constexpr int kMaxAcSize = 10;

using SymbolCounts = std::array<uint32_t, 256>;

// Raises a JpegError unless the table has a symbol for each of its codes, and none that no picture can have.
void CheckSymbols(const HuffmanTable& table, SymbolKind kind);

// The codes of a table by symbol; length 0 marks a symbol without a code.
class HuffmanCodes {
 public:
  struct Code {
    uint16_t bits = 0;
    uint8_t length = 0;
  };

  HuffmanCodes() = default;
  explicit HuffmanCodes(const HuffmanTable& table);

  const Code& operator[](uint8_t symbol) const { return codes_[symbol]; }
  bool Covers(const SymbolCounts& counts) const;

 private:
  std::array<Code, 256> codes_{};
};

// The shortest table for these symbols, with code lengths of at most 16 bits and the all-ones codes left unused.
HuffmanTable MakeOptimalTable(const SymbolCounts& counts, SymbolKind kind);

// Ready-made tables, from coarse to fine quantisation; an even one serves luminance, the next one chrominance.
inline constexpr int kBuiltInAcTables = 10;
const HuffmanTable& BuiltInTable(SymbolKind kind, int index);
