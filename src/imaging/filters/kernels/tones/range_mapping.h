// Stretches a range of levels over another one; 8 and 16 bits.
#pragma once

#include <array>

#include "imaging/filters/kernels/tones/tone_blend.h"

namespace FilterSuite {

struct LevelRange {
  double low;
  double high;
};

// An input range that is empty changes nothing.
template <class Sample>
void LinearRangeMap(KernelArea<Sample> area, LevelRange input, LevelRange output);
// A colour that leaves the gamut keeps its hue.
template <class Sample>
void LinearRangeMapRGB(const ThreePlanes<const Sample>& source, const ThreePlanes<Sample>& destination, int32_t rows,
                       int32_t columns, const std::array<LevelRange, 3>& input, LevelRange output);

}  // namespace FilterSuite
