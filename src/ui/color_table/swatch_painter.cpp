#include "ui/color_table/swatch_painter.h"

#include <cstdlib>

#include "foundation/regions/rect_fitting.h"
#include "target_settings/color_tables/color_table_search.h"

// All is drawn from the corner of the swatch's face.
namespace {

constexpr int32_t kSide = kSwatchSize - 1;
constexpr GRect kFace = {0, 0, kSide, kSide};

void FillSquare(KVXDrawer& drawer, int32_t left, int32_t top, int32_t side) {
  drawer.FillRect({left, top, left + side, top + side});
}

void DrawChequers(KVXDrawer& drawer) {
  constexpr NativeQuad kGrey = {0xA3, 0xA0, 0xA0, 255};
  constexpr int32_t kSquare = 3;
  drawer.SetStandardColor(kKVXColorWhite);
  drawer.FillRect(kFace);
  drawer.SetColor(kGrey);
  for (int32_t row = 0; row < 3; ++row)
    for (int32_t column = row % 2; column < 3; column += 2)
      FillSquare(drawer, 1 + column * kSquare, 1 + row * kSquare, kSquare);
}

bool IsDark(NativeQuad color) { return (30 * color.red + 59 * color.green + 11 * color.blue) * 257 / 100 < 0x4000; }

void DrawShift(KVXDrawer& drawer, NativeQuad source, NativeQuad target) {
  const auto draw_diagonal = [&](int32_t reach) { drawer.DrawLine({0, reach}, {reach, 0}); };
  drawer.SetStandardColor(IsDark(target) ? kKVXColorWhite : kKVXColorBlack);
  draw_diagonal(kSide - 1);
  drawer.SetColor(source);
  for (int32_t reach = 0; reach < kSide - 1; ++reach) draw_diagonal(reach);
}

void FillDiamond(KVXDrawer& drawer, int32_t radius, int32_t color) {
  constexpr int32_t kMiddle = kSide / 2;
  drawer.SetStandardColor(color);
  for (int32_t row = -radius; row <= radius; ++row) {
    const int32_t reach = radius - std::abs(row);
    drawer.FillRect({kMiddle - reach, kMiddle + row, kMiddle + reach + 1, kMiddle + row + 1});
  }
}

void DrawSelection(KVXDrawer& drawer) {
  drawer.SetStandardColor(kKVXColorWhite);
  drawer.FrameRect(kFace);
  drawer.SetStandardColor(kKVXColorBlack);
  drawer.FrameRect(InsetRect(kFace, 1));
}

// On a selected swatch the square has no rim: it is one with the white frame.
void DrawLock(KVXDrawer& drawer, bool selected) {
  constexpr NativeQuad kDot = {24, 49, 173, 255};
  constexpr int32_t kLockSide = 4, kStart = kSide - kLockSide;
  drawer.SetStandardColor(kKVXColorWhite);
  FillSquare(drawer, kStart, kStart, kLockSide);
  drawer.SetStandardColor(kKVXColorBlack);
  if (!selected) drawer.FrameRect({kStart, kStart, kSwatchSize, kSwatchSize});
  drawer.SetColor(kDot);
  FillSquare(drawer, kStart + 2, kStart + 2, 1);
}

}  // namespace

void DrawSwatch(KVXDrawer& drawer, GPoint corner, NativeQuad color, const ShownPalette& palette, bool selected,
                const KVXIcon& mapped_mark) {
  const StDrawerState state(drawer);
  drawer.SetOrigin(corner);
  drawer.SetStandardColor(kKVXColorBlack);
  drawer.FrameRect(InsetRect(kFace, -1));
  drawer.SetColor(color);
  drawer.FillRect(kFace);

  if (palette.IsTransparentEntry(color)) {
    DrawChequers(drawer);
  } else if (color.alpha < 255) {
    drawer.DrawIcon(mapped_mark, {-1, -1});
  } else if (const std::optional<NativeQuad> source = palette.control.GetShiftSource(color)) {
    DrawShift(drawer, *source, color);
  }
  if (IsWebSafeColor(color)) {
    FillDiamond(drawer, 2, kKVXColorBlack);
    FillDiamond(drawer, 1, kKVXColorWhite);
  }
  if (selected) DrawSelection(drawer);
  if (palette.control.IsLocked(color)) DrawLock(drawer, selected);
}
