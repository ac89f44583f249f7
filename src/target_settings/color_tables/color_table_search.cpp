/*
 * Finds entries of a table by exact match, by transparency or by least distance, and converts RGB
 * to hue, saturation and brightness. The exact searches answer kNoColorIndex when nothing fits.
 */
#include "target_settings/color_tables/color_table_search.h"

#include <algorithm>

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
  return FindNearestColorIndex(table.GetColors(), color);
}

// Among equally near colours the first wins. An empty list gives 0, which is no entry, so the
// caller needs at least one colour.
int FindNearestInColorList(std::span<const NativeQuad> colors, NativeQuad color) {
  const auto distance = [color](NativeQuad other) { return SquaredDistance(other, color); };
  return int(std::ranges::min_element(colors, {}, distance) - colors.begin());
}

HSB16 RGBToHSB16(uint16_t red, uint16_t green, uint16_t blue) {
  constexpr float kFull = 65535;
  const auto [least, most] = std::minmax({red, green, blue});
  // Leaves greys out before the divisions: their range is 0, and for black `most` is 0 too.
  if (least == most) return {.brightness = most};
  const auto range = float(most - least);
  const auto lack = [&, most = most](uint16_t channel) { return float(most - channel) / range; };
  // The strongest channel picks the third of the colour circle, and the other two shift the hue
  // within it. Full red and blue without green give 0 - 1 = -1, which wraps to 5 sixths, a hue of
  // 54612.
  float sixths = red == most     ? lack(blue) - lack(green)
                 : green == most ? 2 + lack(red) - lack(blue)
                                 : 4 + lack(green) - lack(red);
  if (sixths < 0) sixths += 6;
  return {uint16_t(kFull * sixths / 6), uint16_t(range / most * kFull), most};
}
