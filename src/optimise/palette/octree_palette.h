#pragma once

#include "optimise/palette/color_histogram.h"
#include "target_settings/color_tables/color_table.h"

namespace AdaptiveCLUT {

// Makes the first palette of a picture: the colour cube is cut again and again where many pixels and many shades are,
// and each piece gives the mean of its colours. `weighted` prefers pieces that are bright to the eye.
//
// Colours that `pinned` marks as such are taken over as they are; a transparent entry comes last when the histogram's
// picture needs one. The table has at most `color_count` (2 to 256) entries, and is exact when it holds every colour.
ColorTable GenerateWithOctree(const CHistogram& histogram, int color_count, bool weighted, const ColorTable& pinned);

// Whether some of the picture's pixels become transparent, with a transparency dither also half-transparent ones.
bool NeedsTransparentEntry(const CHistogram& histogram);

}  // namespace AdaptiveCLUT
