// The commands behind the rows of the filter table.
#pragma once

#include "imaging/filters/filter_description.h"

namespace FilterFamilies {

extern const FilterFamily kSimple, kTraceContour;
extern const FilterFamily kCustom, kEmboss, kFragment;
extern const FilterFamily kAddNoise, kDiffuse;
extern const FilterFamily kGaussianBlur, kHighPass, kUnsharpMask, kMedian, kMaximum, kMinimum, kMosaic;
extern const FilterFamily kDustAndScratches;
extern const FilterFamily kOffset;
extern const FilterFamily kMotionBlur;

}  // namespace FilterFamilies
