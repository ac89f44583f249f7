#pragma once

#include "imaging/suites/display/quad_pixels.h"
#include "ui/panes/slices/slice_display_settings.h"

namespace Vireo {
class Slice;
class SliceList;
}  // namespace Vireo

// Draws the boxes in the top-left corner of a slice, as far as its rectangle holds them: its number, its kind, and a
// link in the colour of its group when it shares its settings. A slice without a number has none.
void DrawSliceBadge(const Vireo::Slice& slice, const Vireo::SliceList& slices, const GRect& rect, BadgeSize size,
                    uint8_t opacity, const QuadPixels& pixels);
