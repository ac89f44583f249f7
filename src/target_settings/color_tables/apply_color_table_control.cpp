#include "target_settings/color_tables/apply_color_table_control.h"

#include <algorithm>
#include <array>
#include <limits>
#include <numeric>

#include "target_settings/color_tables/color_table_edits.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

using Colors = std::vector<NativeQuad>;
using IndexMap = std::vector<uint8_t>;

// Gives each entry the colour that `change` makes of it and merges those that become equal; the map follows.
template <class Change>
void ChangeColors(ColorTable& table, IndexMap& map, const Change& change) {
  ColorTable result;
  std::array<uint8_t, ColorTable::kMaxCount> new_index{};
  for (int i = 0; i < table.GetCount(); ++i) {
    int index = AddColorIfAbsent(change(table.GetColor(i)), result);
    result.SetWeight(index, result.GetWeight(index) + table.GetWeight(i));
    new_index[size_t(i)] = uint8_t(index);
  }
  for (uint8_t& index : map) index = new_index[index];
  table = result;
}

// How far a channel may be from a web colour to become part of it.
int GetWebTolerance(int web_shift_percent) { return std::min(26, web_shift_percent * 26 / 100); }

NativeQuad SnapToWeb(NativeQuad color, int tolerance) {
  auto snap = [](int value) { return (value + kWebStep / 2) / kWebStep * kWebStep; };
  auto is_near = [&](int value) { return std::abs(value - snap(value)) <= tolerance; };
  if (color.alpha != 255 || !is_near(color.red) || !is_near(color.green) || !is_near(color.blue)) return color;
  return {uint8_t(snap(color.blue)), uint8_t(snap(color.green)), uint8_t(snap(color.red)), 255};
}

bool IsInRange(NativeQuad color, const ShiftEntry& entry) {
  auto between = [&](uint8_t NativeQuad::*channel) {
    auto [least, most] = std::minmax({entry.range_start.*channel, entry.range_end.*channel});
    return least <= color.*channel && color.*channel <= most;
  };
  return between(&NativeQuad::alpha) && between(&NativeQuad::red) && between(&NativeQuad::green) &&
         between(&NativeQuad::blue);
}

NativeQuad ShiftColor(NativeQuad color, const std::vector<ShiftEntry>& shifts) {
  auto found = std::ranges::find_if(shifts, [&](const ShiftEntry& entry) { return IsInRange(color, entry); });
  return found == shifts.end() ? color : found->remap_color;
}

// Puts colours into a table in place of those that look most like them. Entries that are transparent, or hold one of
// the colours, are left alone; a colour that finds no other entry stays out.
void ReplaceNearest(const Colors& colors, ColorTable& table) {
  std::array<bool, ColorTable::kMaxCount> taken{};
  Colors missing;
  for (NativeQuad color : colors) {
    int index = FindColorIndex(table, color);
    index == kNoColorIndex ? missing.push_back(color) : void(taken[size_t(index)] = true);
  }
  for (NativeQuad color : missing) {
    int nearest = kNoColorIndex;
    int least = std::numeric_limits<int>::max();
    for (int i = 0; i < table.GetCount(); ++i) {
      int distance = SquaredDistance(table.GetColor(i), color);
      if (taken[size_t(i)] || table.GetColor(i).alpha == 0 || distance >= least) continue;
      nearest = i;
      least = distance;
    }
    if (nearest == kNoColorIndex) return;
    taken[size_t(nearest)] = true;
    table.SetColor(nearest, color);
    table.SetExact(false);
  }
}

// A table too small for all locked colours is made of those that look most like its entries.
void EnsureLockedColors(const Colors& locked, ColorTable& table, IndexMap& map) {
  Colors opaque;
  std::ranges::copy_if(locked, std::back_inserter(opaque), [](NativeQuad color) { return color.alpha != 0; });
  if (opaque.empty()) return;
  if (int(opaque.size()) <= table.GetCount()) return ReplaceNearest(opaque, table);
  ChangeColors(table, map, [&](NativeQuad color) {
    return color.alpha == 0 ? color : opaque[size_t(FindNearestInColorList(opaque, color))];
  });
}

// The locked colours after the shifts.
Colors GetShiftedLockedColors(const ColorTableControl& control) {
  Colors result;
  for (NativeQuad color : control.GetLockedColors()) {
    NativeQuad shifted = ShiftColor(color, control.GetShiftEntries());
    if (std::ranges::find(result, shifted) == result.end()) result.push_back(shifted);
  }
  return result;
}

IndexMap MakeIdentity(const ColorTable& table) {
  IndexMap map(size_t(table.GetCount()));
  std::iota(map.begin(), map.end(), uint8_t(0));
  return map;
}

}  // namespace

EditedColorTable ApplyColorTableControl(const ColorTable& generated, const ColorTableControl& control,
                                        int web_shift_percent) {
  const Colors& locked = control.GetLockedColors();
  EditedColorTable result{generated, {}, {}};
  EnsureLockedColors(locked, result.generated, result.index_map);  // nothing is mapped yet
  result.final_table = result.generated;
  result.index_map = MakeIdentity(result.generated);

  if (web_shift_percent > 0) {
    int tolerance = GetWebTolerance(web_shift_percent);
    ChangeColors(result.final_table, result.index_map, [&](NativeQuad color) {
      return std::ranges::find(locked, color) == locked.end() ? SnapToWeb(color, tolerance) : color;
    });
  }
  if (!control.GetShiftEntries().empty()) {
    ChangeColors(result.final_table, result.index_map,
                 [&](NativeQuad color) { return ShiftColor(color, control.GetShiftEntries()); });
    EnsureLockedColors(GetShiftedLockedColors(control), result.final_table, result.index_map);
  }
  return result;
}
