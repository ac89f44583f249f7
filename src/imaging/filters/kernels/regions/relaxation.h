// Fills that let the masked pixels of an accumulator settle between those around them. They sweep in place until
// nothing visible changes or the limit is reached, so that their order is part of the result: one thread only. The user
// may cancel them through the current progress scope. Those that answer say false when they found no pixel to work on.
#pragma once

#include "imaging/filters/kernels/regions/accumulators.h"

namespace FilterSuite {

struct RelaxedArea {
  PlaneRows<int32_t> plane;
  int32_t rows;
  int32_t columns;
  RegionMasks masks;
};

// The mean of the four neighbours, as far as the second mask admits them. Reach 1.
bool HarmonicFillKernel(const RelaxedArea& area, int32_t limit);
// Continues slopes too; leaves pixels whose neighbours aren't all admitted. Reach 2.
bool BiharmonicFillKernel(const RelaxedArea& area, int32_t limit);
// Continues slopes and curvature; does nothing with a second mask. Reach 4.
bool QuadharmonicFillKernel(const RelaxedArea& area, int32_t limit);
// The biharmonic step on all pixels, whatever the masks say. Reach 2.
void SmoothIterateKernel(const RelaxedArea& area, int32_t limit);

// The harmonic fill less twice the guidance, so that it takes on another plane's texture. Does nothing with a second
// mask. Reach 1.
bool GuidedRelaxation(const RelaxedArea& area, PlaneRows<const int32_t> guidance, int32_t limit);

// Smears along edges, not across them. It reads nothing outside the area and leaves a frame of it as it is; each
// iteration carries a change two pixels further.
inline constexpr int32_t kCoherenceFrame = 5;
void CoherenceFillKernel(const RelaxedArea& area, int32_t limit);

}  // namespace FilterSuite
