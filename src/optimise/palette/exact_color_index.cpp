/*
 * Hashes opaque entries by colour.
 */
#include "optimise/palette/exact_color_index.h"

#include "target_settings/color_tables/color_table_search.h"

// The transparent entry is sought in the whole table, even when `entries` is a part.
CExactColorIndex::CExactColorIndex(const ColorTable& table, ColorTable::Range entries)
    : transparent_index_(FindTransparentColorIndex(table)) {
  for (int i = entries.begin; i < entries.end; ++i) {
    const NativeQuad color = table.GetColor(i);
    if (color.alpha != 255) continue;
    const uint32_t key = MakeKey(color);
    const size_t slot = FindSlot(key);
    // An equal later entry meets the same slot and replaces the index.
    keys_[slot] = key;
    indexes_[slot] = uint8_t(i);
  }
}
