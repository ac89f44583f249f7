/*
 * Adds, removes, trims and reorders entries of a table in place. Colours and weights lie in
 * parallel arrays, so code that moves a colour has to move its weight or reset it. The three sorts
 * share SortColors and differ only in the key they give it.
 */
#include "target_settings/color_tables/color_table_edits.h"

#include <algorithm>
#include <array>
#include <limits>
#include <vector>

#include "target_settings/color_tables/color_table_search.h"

namespace {

bool LooksLike(NativeQuad a, NativeQuad b) { return SquaredDistance(a, b) == 0; }

// Sorts by the key, then by the colour.
template <class GetKey>
void SortColors(ColorTable& table, const GetKey& get_key) {
  using Entry = std::pair<decltype(get_key(0)), NativeQuad>;
  // Keys and colours are all collected before the first write, because `get_key` reads the same
  // table that the last loop overwrites.
  std::vector<Entry> entries;
  for (int i = 0; i < table.GetCount(); ++i) entries.emplace_back(get_key(i), table.GetColor(i));
  std::ranges::sort(entries);
  for (int i = 0; i < table.GetCount(); ++i) {
    table.SetColor(i, entries[size_t(i)].second);
    table.SetWeight(i, 0);
  }
}

}  // namespace

int AddColorIfAbsent(NativeQuad color, ColorTable& table, bool allow_duplicate) {
  // The search comes before the check for a full table, so a colour that is already there is found
  // in a full one too.
  if (int index = FindColorIndex(table, color); index != kNoColorIndex && !allow_duplicate) return index;
  if (table.GetCount() == ColorTable::kMaxCount) return 0;
  table.Append(color);
  table.SetExact(false);
  return table.GetCount() - 1;
}

void RemoveColorAt(int index, ColorTable& table) {
  int last = table.GetCount() - 1;
  if (index < 0 || index > last) return;
  for (int i = index; i < last; ++i) {
    table.SetColor(i, table.GetColor(i + 1));
    table.SetWeight(i, table.GetWeight(i + 1));
  }
  // Lowering the count leaves the old slot as it was, and a later SetCount would bring its colour
  // back, so it is made black first.
  table.SetColor(last, {.alpha = 255});
  table.SetCount(last);
  table.SetExact(false);
}

void TrimRepeatedLastColors(ColorTable& table) {
  if (table.IsEmpty()) return;
  int first = table.GetCount() - 1;
  while (first > 0 && LooksLike(table.GetColor(first - 1), table.GetColor(first))) --first;
  // The entry at `first` matches itself, so a nearest index before it means an earlier entry that
  // matches just as well. C, A, C, C is cut to C, A, but A, B, C, C to A, B, C.
  bool is_known = FindNearestColorIndex(table, table.GetColor(first)) < first;
  table.SetCount(is_known ? first : first + 1);
}

// Several wanted colours can share one nearest entry, so a second pass fills up with unused ones.
// If three wanted colours hit entries 0, 2 and 2, the result is 0, 2, 1.
void RestrictToColors(const ColorTable& wanted, ColorTable& table) {
  std::array<bool, ColorTable::kMaxCount> used{};
  if (!table.IsEmpty())
    for (NativeQuad color : wanted.GetColors()) used[size_t(FindNearestColorIndex(table, color))] = true;

  ColorTable result;
  for (bool take_used : {true, false})
    for (int i = 0; i < table.GetCount() && result.GetCount() < wanted.GetCount(); ++i)
      if (used[size_t(i)] == take_used) result.Append(table.GetColor(i), table.GetWeight(i));
  table = result;
}

void SortColorTableByHue(ColorTable& table) {
  // One more than the largest 16-bit hue, 65535. Multiplying by 257 widens a channel to the full
  // range: 255 * 257 = 65535.
  constexpr int kAfterAllHues = 0x10000;
  SortColors(table, [&](int i) {
    NativeQuad color = table.GetColor(i);
    return color.alpha == 0 ? kAfterAllHues : RGBToHSB16(color.red * 257, color.green * 257, color.blue * 257).hue;
  });
}

void SortColorTableByLuminance(ColorTable& table) {
  SortColors(table, [&](int i) {
    NativeQuad color = table.GetColor(i);
    // The factors add up to 100, so white gets 25500, far below the key of transparent colours.
    return color.alpha == 0 ? std::numeric_limits<int>::max() : 30 * color.red + 59 * color.green + 11 * color.blue;
  });
}

void SortColorTableByPopularity(ColorTable& table) {
  // Inverting the bits reverses the order, so an ascending sort puts large weights first and
  // weight 0 last.
  SortColors(table, [&](int i) { return ~table.GetWeight(i); });
}
