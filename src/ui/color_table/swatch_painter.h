#pragma once

#include "framework/widgets/drawer.h"
#include "ui/color_table/color_table_rules.h"

inline constexpr int32_t kSwatchSize = 12;  // with the line of the grid at its right and below it

// One colour of a palette with its marks: chequers for transparency, the colour that it was shifted from in its upper
// left half, a diamond for a web colour, a frame when it is selected, and a square in the corner when it is locked.
void DrawSwatch(KVXDrawer& drawer, GPoint corner, NativeQuad color, const ShownPalette& palette, bool selected,
                const KVXIcon& mapped_mark);
