#pragma once

#include "framework/widgets/drawer.h"

// The grey of tabs and of the pages below them, in the look without a theme.
inline constexpr RGBColor kPageFrameColor(0x8800, 0x8800, 0x8800);

// Frames a page and leaves it open below its tab, so that the two read as one. An empty `tab` is none.
void DrawPageFrame(KVXDrawer& drawer, const GRect& page, const GRect& tab);
