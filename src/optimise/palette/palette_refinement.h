#pragma once

#include "optimise/palette/color_histogram.h"
#include "target_settings/color_tables/color_table.h"

class LProgressScope;

namespace JQM {

// Moves the colours of a palette to where the picture's colours are: each to the mean of those nearest to it until they
// come to rest, then those that are hardly missed to where the errors are greatest, again and again while that helps.
// `weighted` measures distances as the eye does. Pinned and transparent entries stay; an exact table comes back
// unchanged. Weights become those of the pixels that each entry stands for.
ColorTable RefineWithJQM(const ColorTable& table, const CHistogram& histogram, bool weighted,
                         LProgressScope* progress = nullptr);

}  // namespace JQM
