#include "formats/jpeg/codec/entropy/jpeg_table_choice.h"

#include <algorithm>

namespace {

using SlotCounts = std::array<SymbolCounts, kMaxHuffmanSlots>;

int CountUsedSlots(const SlotCounts& counts) {
  int slots = kMaxHuffmanSlots;
  while (slots > 0 && counts[slots - 1] == SymbolCounts{}) --slots;
  return slots;
}

// The first of the built-in tables that suit the quantisation.
int ChooseSet(const JpegSettings& settings, SymbolKind kind, int slots) {
  constexpr int kFirstCompleteSet = 4, kFinestSet = 8;
  const float scale = settings.quantization.scale;
  const int set = scale >= 1.453125f ? 0 : scale >= 0.75f ? 2 : scale >= 0.125f ? 4 : 6;
  if (kind == SymbolKind::kDc) return set;
  if (scale < 0.03125f && kFinestSet + slots <= kBuiltInAcTables) return kFinestSet;
  return settings.own_steps.empty() ? set : std::max(set, kFirstCompleteSet);  // which may be finer than the scale says
}

const HuffmanTable& GetReadyMadeTable(const JpegSettings& settings, SymbolKind kind, int slot, int slots) {
  const std::vector<HuffmanTable>& own = kind == SymbolKind::kDc ? settings.own_dc_tables : settings.own_ac_tables;
  if (own.empty()) return BuiltInTable(kind, ChooseSet(settings, kind, slots) + slot);
  CheckJpeg(size_t(slot) < own.size(), "too few Huffman tables");
  CheckSymbols(own[slot], kind);
  const auto ends_many_blocks = [](uint8_t symbol) { return (symbol & 15) == 0 && symbol != 0 && symbol != 0xF0; };
  CheckJpeg(settings.progressive_level > 0 || std::ranges::none_of(own[slot].symbols, ends_many_blocks),
            "a symbol of progressive files");
  return own[slot];
}

// The built-in tables lack codes for large values where they aren't expected, and for runs of empty bands.
std::vector<HuffmanTable> ChooseOfKind(const JpegSettings& settings, SymbolKind kind, const SlotCounts& counts) {
  const int slots = CountUsedSlots(counts);
  std::vector<HuffmanTable> tables;
  for (int slot = 0; slot < slots; ++slot) {
    const HuffmanTable* ready_made =
        settings.tables == JpegTables::kReadyMade ? &GetReadyMadeTable(settings, kind, slot, slots) : nullptr;
    tables.push_back(ready_made && HuffmanCodes(*ready_made).Covers(counts[slot])
                         ? *ready_made
                         : MakeOptimalTable(counts[slot], kind));
  }
  return tables;
}

}  // namespace

HuffmanTables ChooseTables(const JpegSettings& settings, const SymbolCounter& counts) {
  return {ChooseOfKind(settings, SymbolKind::kDc, counts.dc), ChooseOfKind(settings, SymbolKind::kAc, counts.ac)};
}
