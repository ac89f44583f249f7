#include "target_settings/color_tables/built_in_color_tables.h"

#include <algorithm>
#include <array>

namespace {

constexpr NativeQuad Opaque(uint8_t red, uint8_t green, uint8_t blue) { return {blue, green, red, 255}; }

constexpr std::array<uint8_t, 6> kWebSteps = {255, 204, 153, 102, 51, 0};

// Between them stand colours of the grid below.
constexpr NativeQuad kFirstWindowsColors[] = {
    Opaque(0, 0, 0),     Opaque(128, 0, 0),   Opaque(0, 128, 0),     Opaque(128, 128, 0),   Opaque(0, 0, 128),
    Opaque(128, 0, 128), Opaque(0, 128, 128), Opaque(128, 128, 128), Opaque(192, 220, 192), Opaque(166, 202, 240)};
constexpr NativeQuad kLastWindowsColors[] = {
    Opaque(255, 251, 240), Opaque(160, 160, 164), Opaque(128, 128, 128), Opaque(255, 0, 0),   Opaque(0, 255, 0),
    Opaque(255, 255, 0),   Opaque(0, 0, 255),     Opaque(255, 0, 255),   Opaque(0, 255, 255), Opaque(255, 255, 255)};

void AppendAll(ColorTable& table, std::span<const NativeQuad> colors) {
  for (NativeQuad color : colors) table.Append(color);
}

// The colours of the Windows grid from `first` to `last`, red changing slowest, but for those of the two lists above.
void AppendWindowsGrid(ColorTable& table, NativeQuad first, NativeQuad last) {
  bool inside = false;
  for (int red : {0, 42, 85, 127, 170, 212, 255})
    for (int green : {0, 31, 63, 95, 127, 159, 191, 223, 255})
      for (int blue : {0, 85, 170, 255}) {
        NativeQuad color = Opaque(uint8_t(red), uint8_t(green), uint8_t(blue));
        inside |= color == first;
        if (inside && std::ranges::find(kFirstWindowsColors, color) == std::end(kFirstWindowsColors) &&
            std::ranges::find(kLastWindowsColors, color) == std::end(kLastWindowsColors))
          table.Append(color);
        if (color == last) return;
      }
}

ColorTable BuildWebColorTable() {
  ColorTable table;
  for (uint8_t red : kWebSteps)
    for (uint8_t green : kWebSteps)
      for (uint8_t blue : kWebSteps) table.Append(Opaque(red, green, blue));
  return table;
}

// The web colours, ramps of red, green, blue and grey between their steps, and black at the end.
ColorTable BuildMacOSSystemColorTable() {
  ColorTable table = BuildWebColorTable();
  table.SetCount(table.GetCount() - 1);
  constexpr uint8_t kRamp[] = {238, 221, 187, 170, 136, 119, 85, 68, 34, 17};
  for (uint8_t level : kRamp) table.Append(Opaque(level, 0, 0));
  for (uint8_t level : kRamp) table.Append(Opaque(0, level, 0));
  for (uint8_t level : kRamp) table.Append(Opaque(0, 0, level));
  for (uint8_t level : kRamp) table.Append(Opaque(level, level, level));
  table.Append(Opaque(0, 0, 0));
  return table;
}

ColorTable BuildWindowsSystemColorTable() {
  ColorTable table;
  AppendAll(table, kFirstWindowsColors);
  AppendWindowsGrid(table, Opaque(42, 63, 170), Opaque(255, 255, 170));
  AppendAll(table, std::array{Opaque(204, 204, 255), Opaque(255, 204, 255), Opaque(51, 255, 255), Opaque(102, 255, 255),
                              Opaque(153, 255, 255), Opaque(204, 255, 255)});
  AppendWindowsGrid(table, Opaque(0, 127, 0), Opaque(0, 255, 170));
  AppendWindowsGrid(table, Opaque(42, 0, 0), Opaque(42, 63, 85));
  AppendAll(table, kLastWindowsColors);
  return table;
}

}  // namespace

ColorTable MakeMacOSSystemColorTable() {
  static const ColorTable table = BuildMacOSSystemColorTable();
  return table;
}

ColorTable MakeWindowsSystemColorTable() {
  static const ColorTable table = BuildWindowsSystemColorTable();
  return table;
}

ColorTable MakeWebColorTable() {
  static const ColorTable table = BuildWebColorTable();
  return table;
}

ColorTable MakeBlackWhiteColorTable() {
  static const ColorTable table{Opaque(0, 0, 0), Opaque(255, 255, 255)};
  return table;
}
