#pragma once

#include <cstdint>
#include <vector>

#include "imaging/geometry/resample_kernel.h"

// One axis of a scaling: whole samples from `low` to `high`, and where its ends fall on the other side, which need not
// be whole.
struct ResizeAxis {
  int32_t source_low = 0;
  int32_t source_high = 0;
  int32_t target_low = 0;
  int32_t target_high = 0;
  double mapped_low = 0;  // where the ends of the source come to in the target
  double mapped_high = 0;
};

// How each sample of the scaled axis is made. A strong reduction first takes the means of boxes of samples; a kernel
// then looks between the samples that are left.
struct ResizeTable {
  std::vector<int32_t> boxes;      // samples in each box, from the first on; empty when there is no such step
  std::vector<int32_t> positions;  // for each new sample the one, or the box, at or before its place
  std::vector<uint8_t> phases;     // how far behind, in 128ths; empty when the samples are taken as they are
  ResampleKernel kernel;
};

ResizeTable MakeResizeTable(const ResizeAxis& axis, Interpolation interpolation);
