#pragma once

#include <cstdint>
#include <vector>

#include "optimise/palette/color_histogram.h"

// The histogram's colours for making palettes, with the bits that its precision took away filled in again.
std::vector<ColorCount> MakeColorSamples(const CHistogram& histogram);

// The palette's entry for transparent pixels. Its colour is the matte colour, which shows where transparency doesn't.
ColorCount MakeTransparentEntry(const CHistogram& histogram);
