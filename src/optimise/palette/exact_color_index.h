#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "target_settings/color_tables/color_table.h"

// Finds the entry of a table that has exactly a pixel's colour. Among equal entries the last one is found.
class CExactColorIndex {
 public:
  explicit CExactColorIndex(const ColorTable& table) : CExactColorIndex(table, {0, table.GetCount()}) {}
  CExactColorIndex(const ColorTable& table, ColorTable::Range entries);  // knows only these

  // The entry of an opaque colour, or -1; alpha doesn't count.
  int FindOpaque(NativeQuad color) const {
    const uint32_t key = MakeKey(color);
    const size_t slot = FindSlot(key);
    return keys_[slot] == key ? indexes_[slot] : -1;
  }

  // For pictures whose colours are all in the table: what isn't opaque gives the transparent entry, and what is in no
  // entry the first one.
  int FindIndex(NativeQuad pixel) const {
    if (pixel.alpha != 255) return transparent_index_;
    const int index = FindOpaque(pixel);
    return index < 0 ? 0 : index;
  }

  int GetTransparentIndex() const { return transparent_index_; }  // -1 when the table has none

 private:
  static constexpr uint32_t kSlotBits = 10;
  static constexpr size_t kSlots = 1 << kSlotBits;

  static uint32_t MakeKey(NativeQuad color) { return color.ToNumber() | 0xFF000000u; }  // never 0, a free slot
  size_t FindSlot(uint32_t key) const {
    size_t slot = key * 0x9E3779B9u >> (32 - kSlotBits);
    while (keys_[slot] != key && keys_[slot] != 0) slot = (slot + 1) % kSlots;
    return slot;
  }

  int transparent_index_;
  std::array<uint32_t, kSlots> keys_{};
  std::array<uint8_t, kSlots> indexes_{};
};
