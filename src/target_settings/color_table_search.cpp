#include "target_settings/color_table_search.h"

#include <algorithm>
#include <limits>

namespace {

int IndexOf(const ColorTable& table, auto found) {
  return found == table.GetColors().end() ? kNoColorIndex : int(found - table.GetColors().begin());
}

}  // namespace

int FindTransparentColorIndex(const ColorTable& table) {
  return IndexOf(table, std::ranges::find(table.GetColors(), 0, &NativeQuad::alpha));
}

int FindColorIndex(const ColorTable& table, NativeQuad color) {
  return IndexOf(table, std::ranges::find(table.GetColors(), color));
}

int FindNearestColorIndex(const ColorTable& table, NativeQuad color) {
  int nearest = 0;
  int least = std::numeric_limits<int>::max();
  for (int i = 0; i < table.GetCount(); ++i) {
    NativeQuad entry = table.GetColor(i);
    int alpha = 4 * (entry.alpha - color.alpha);
    int distance = alpha * alpha + SquaredDistance(entry, color);
    if (distance < least) {
      least = distance;
      nearest = i;
    }
  }
  return nearest;
}
