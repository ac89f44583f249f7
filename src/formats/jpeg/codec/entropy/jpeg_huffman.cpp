/*
 * Makes Huffman tables, either from counted symbols or from ready-made lists, and turns tables
 * into codes. For counted symbols, MakeOptimalTable puts the counts in index order, gets a depth
 * for each from TreeDepths, has LimitLengths bring the depths down to 16 bits, and lists the
 * symbols by depth. HuffmanCodes then numbers the codes of a table from the shortest to the
 * longest, so the position of a symbol in the list alone decides its code.
 */
#include "formats/jpeg/codec/entropy/jpeg_huffman.h"

#include <algorithm>
#include <numeric>

#include "formats/jpeg/codec/jpeg_codec.h"

namespace {

// AC symbols are ordered by size, then run, where two are equally frequent.
uint8_t SymbolAt(int index, SymbolKind kind) {
  // An AC index is size × 16 + run, so the two halves swap places: index 0x21, size 2 after one
  // zero, gives symbol 0x12.
  return kind == SymbolKind::kDc ? uint8_t(index) : uint8_t((index & 15) << 4 | index >> 4);
}

size_t CountSymbols(SymbolKind kind) { return kind == SymbolKind::kDc ? kMaxDcSize + 1 : (kMaxAcSize + 1) * 16; }

constexpr int kMaxCodeLength = 16;
// Enough for the 176 AC symbols and the reserved entry: a tree with 177 leaves is at most 176
// deep.
constexpr int kMaxTreeDepth = 256;

// Code lengths by symbol index; the last index stands for the code that is never assigned.
std::vector<int> TreeDepths(std::vector<uint64_t> counts) {
  const int size = int(counts.size());
  std::vector<int> depths(size), next(size, -1);
  // The members of a tree form a list through `next`. This moves each of them one level down and
  // returns the last, where another list can be attached.
  const auto deepen = [&](int i) {
    for (++depths[i]; next[i] >= 0; ++depths[i]) i = next[i];
    return i;
  };
  for (;;) {
    int least = -1, second = -1;
    for (int i = size - 1; i >= 0; --i) {
      if (counts[i] == 0) continue;
      // Going down with a strict comparison, the higher index wins a tie. The reserved last entry,
      // with its count of 1, is therefore the first to be merged.
      if (least < 0 || counts[i] < counts[least]) {
        second = least;
        least = i;
      } else if (second < 0 || counts[i] < counts[second]) {
        second = i;
      }
    }
    if (second < 0) return depths;
    counts[second] += counts[least];
    counts[least] = 0;
    // The list of `second` is deepened before `least` is attached; the other way round, the
    // members of `least` would go down twice.
    next[deepen(second)] = least;
    deepen(least);
  }
}

// Moves codes that are too long up the tree, two at a time, splitting a shorter one for them.
void LimitLengths(std::array<int, kMaxTreeDepth + 1>& lengths) {
  for (int i = kMaxTreeDepth; i > kMaxCodeLength; --i) {
    while (lengths[i] > 0) {
      // Two codes of length i share their first i - 1 bits. One of them takes over that prefix,
      // and the other pairs up with a shorter code, both one bit longer than that code was. The
      // number of codes and the code space used stay the same: with i = 17 and a code of 10 bits,
      // lengths 17, 17, 10 become 16, 11, 11.
      int shorter = i - 2;
      while (lengths[shorter] == 0) --shorter;
      lengths[i] -= 2;
      lengths[i - 1] += 1;
      lengths[shorter + 1] += 2;
      lengths[shorter] -= 1;
    }
  }
}

// The first symbols by falling likelihood, as photographs have them; the rest is rare and follows by value.
constexpr uint8_t kLuminanceOrder[] = {0x01, 0x02, 0x03, 0x00, 0x04, 0x11, 0x05, 0x12, 0x21, 0x31,
                                       0x41, 0x06, 0x13, 0x51, 0x61, 0x07, 0x22, 0x71, 0x14, 0x32,
                                       0x81, 0x91, 0xA1, 0x08, 0x23, 0x42, 0xB1, 0xC1, 0x15, 0x52,
                                       0xD1, 0xF0, 0x24, 0x33, 0x62, 0x72, 0x82, 0x09, 0x0A, 0x16};
constexpr uint8_t kChrominanceOrder[] = {0x00, 0x01, 0x02, 0x03, 0x11, 0x04, 0x05, 0x21, 0x31, 0x06, 0x12,
                                         0x41, 0x51, 0x07, 0x61, 0x71, 0x13, 0x22, 0x32, 0x81, 0x08, 0x14,
                                         0x42, 0x91, 0xA1, 0xB1, 0xC1, 0x09, 0x23, 0x33, 0x52, 0xF0, 0x15,
                                         0x62, 0x72, 0xD1, 0x0A, 0x16, 0x24, 0x34, 0xE1};

struct BuiltInAc {
  std::array<uint8_t, 16> counts;
  int max_size;  // largest size with a code …
  int last_run;  // … for runs up to this one; longer runs end one size earlier
  std::vector<uint8_t> leading;
};

const BuiltInAc kBuiltInAc[kBuiltInAcTables] = {
    {{0, 2, 2, 1, 3, 2, 3, 4, 7, 6, 3, 3, 6, 2, 1, 53},
     6,
     15,
     {0x01, 0x00, 0x02, 0x11, 0x03, 0x21, 0x12, 0x31, 0x04, 0x41, 0x51, 0x22, 0x13, 0x61, 0x71, 0x32}},
    {{0, 2, 2, 0, 5, 1, 6, 6, 1, 3, 1, 3, 5, 3, 6, 47}, 6, 8, {}},
    {{0, 1, 4, 1, 3, 2, 4, 2, 5, 7, 6, 8, 5, 3, 12, 51}, 7, 15, {}},
    {{0, 2, 2, 1, 2, 4, 4, 3, 4, 5, 6, 7, 7, 6, 5, 53}, 7, 12, {}},
    {{0, 2, 1, 3, 3, 2, 4, 2, 6, 7, 3, 4, 2, 6, 2, 115},
     10,
     15,
     {0x01, 0x02, 0x03, 0x11, 0x04, 0x00, 0x05, 0x21, 0x12, 0x31, 0x41, 0x51, 0x06, 0x13, 0x61, 0x22}},
    {{0, 2, 2, 1, 2, 3, 5, 5, 4, 5, 6, 4, 8, 3, 3, 109}, 10, 15, {}},
    {{0, 2, 1, 2, 5, 2, 3, 4, 6, 6, 5, 5, 1, 3, 6, 111}, 10, 15, {}},
    {{0, 1, 3, 2, 3, 4, 7, 6, 3, 4, 3, 6, 7, 7, 1, 105}, 10, 15, {}},
    {{0, 2, 1, 3, 4, 1, 3, 3, 2, 3, 3, 3, 2, 6, 9, 117},
     10,
     15,
     {0x01, 0x02, 0x03, 0x04, 0x11, 0x05, 0x12, 0x06, 0x21, 0x07, 0x13, 0x22, 0x00, 0x08, 0x31, 0x14}},
    {{0, 2, 1, 3, 2, 4, 4, 3, 5, 4, 4, 4, 6, 6, 5, 109}, 10, 15, {}},
};

const HuffmanTable kBuiltInDc[] = {
    {{0, 3, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0}, {1, 0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}},
    {{1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0}, {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}},
    {{0, 1, 5, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0}, {3, 0, 1, 2, 4, 5, 6, 7, 8, 9, 10, 11}},
    {{0, 1, 5, 1, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0}, {1, 0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}},
    {{0, 0, 7, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0}, {4, 5, 3, 2, 6, 1, 0, 7, 8, 9, 10, 11}},
    {{0, 2, 2, 3, 1, 1, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0}, {1, 0, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11}},
    {{0, 0, 6, 2, 3, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0}, {7, 8, 6, 5, 4, 9, 3, 10, 2, 1, 0, 11}},
    {{0, 0, 6, 3, 1, 1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0}, {6, 5, 4, 3, 7, 2, 8, 1, 9, 0, 10, 11}},
};

HuffmanTable MakeBuiltInAc(int index) {
  const BuiltInAc& entry = kBuiltInAc[index];
  // Size 0 is valid only as 0x00 and 0xF0. In the second entry, runs 0 to 8 have sizes up to 6 and
  // runs 9 to 15 sizes up to 5: 9 × 6 + 7 × 5 + 2 = 91 symbols, which is the sum of its counts.
  const auto covered = [&](uint8_t symbol) {
    const int run = symbol >> 4, size = symbol & 15;
    if (size == 0) return run == 0 || run == 15;
    return size <= (run <= entry.last_run ? entry.max_size : entry.max_size - 1);
  };
  HuffmanTable table{entry.counts, {}};
  std::array<bool, 256> taken{};
  // Skips what is already listed, so the lists below may overlap and the earliest place counts.
  const auto take = [&](uint8_t symbol) {
    if (taken[symbol] || !covered(symbol)) return;
    taken[symbol] = true;
    table.symbols.push_back(symbol);
  };
  for (uint8_t symbol : entry.leading) take(symbol);
  if (index % 2 == 0) {
    for (uint8_t symbol : kLuminanceOrder) take(symbol);
  } else {
    for (uint8_t symbol : kChrominanceOrder) take(symbol);
  }
  for (int symbol = 0; symbol < 256; ++symbol) take(uint8_t(symbol));
  return table;
}

}  // namespace

void CheckSymbols(const HuffmanTable& table, SymbolKind kind) {
  const size_t codes = std::accumulate(table.counts.begin(), table.counts.end(), size_t(0));
  CheckJpeg(table.symbols.size() == codes && codes <= CountSymbols(kind), "number of codes");
  for (const uint8_t symbol : table.symbols)
    CheckJpeg(kind == SymbolKind::kDc ? symbol <= kMaxDcSize : (symbol & 15) <= kMaxAcSize, "size of a coefficient");
}

HuffmanCodes::HuffmanCodes(const HuffmanTable& table) {
  // Codes count up within a length and get a zero appended for the next one. With counts 0, 1, 5,
  // 1 the codes are 00, then 010 to 110, then 1110.
  uint32_t code = 0;
  size_t next = 0;
  for (int length = 1; length <= kMaxCodeLength; ++length, code <<= 1) {
    for (int i = 0; i < table.counts[length - 1]; ++i) {
      // Also refuses a code of all ones: at length 3, 110 passes and 111 throws.
      if (next == table.symbols.size() || code + 1 >= 1u << length)
        throw JpegError("Huffman table with too many codes");
      codes_[table.symbols[next++]] = {uint16_t(code++), uint8_t(length)};
    }
  }
}

bool HuffmanCodes::Covers(const SymbolCounts& counts) const {
  for (size_t symbol = 0; symbol < counts.size(); ++symbol)
    if (counts[symbol] > 0 && codes_[symbol].length == 0) return false;
  return true;
}

HuffmanTable MakeOptimalTable(const SymbolCounts& counts, SymbolKind kind) {
  // 64 bits wide, because merging adds up 32-bit counts.
  std::vector<uint64_t> by_index(CountSymbols(kind));
  for (size_t i = 0; i < by_index.size(); ++i) by_index[i] = counts[SymbolAt(int(i), kind)];
  by_index.push_back(1);  // takes the all-ones code, which no table may assign
  const std::vector<int> depths = TreeDepths(std::move(by_index));

  std::array<int, kMaxTreeDepth + 1> lengths{};
  for (int depth : depths) ++lengths[depth];
  // Symbols that never occur have depth 0 and must not count as codes.
  lengths[0] = 0;
  LimitLengths(lengths);
  int longest = kMaxCodeLength;
  while (longest > 0 && lengths[longest] == 0) --longest;
  // Drops the reserved code, since the last code of the greatest length is the one with all ones.
  // A single used symbol shares length 1 with the reserved entry and keeps code 0. Without any
  // symbols `longest` is 0, and the table stays empty.
  --lengths[longest];

  HuffmanTable table;
  for (int i = 0; i < kMaxCodeLength; ++i) table.counts[i] = uint8_t(lengths[i + 1]);
  std::vector<int> order(depths.size() - 1);
  std::iota(order.begin(), order.end(), 0);
  // Sorted by the depths before limiting: the counts then deal out the final lengths in this
  // order, so a symbol from higher in the tree never gets a longer code than a deeper one.
  std::stable_sort(order.begin(), order.end(), [&](int a, int b) { return depths[a] < depths[b]; });
  for (int i : order)
    if (depths[i] > 0) table.symbols.push_back(SymbolAt(i, kind));
  return table;
}

const HuffmanTable& BuiltInTable(SymbolKind kind, int index) {
  // Built once, at the first call, so the returned references stay valid for later callers. A DC
  // index has to be 0 to 7.
  static const std::vector<HuffmanTable> ac_tables = [] {
    std::vector<HuffmanTable> tables;
    for (int i = 0; i < kBuiltInAcTables; ++i) tables.push_back(MakeBuiltInAc(i));
    return tables;
  }();
  return kind == SymbolKind::kDc ? kBuiltInDc[index] : ac_tables.at(size_t(index));
}
