// Small sums for those who lay out a filter's memory or matte its planes themselves.
#pragma once

#include <cstdint>

#include "imaging/pixels/planes/combine_under_mask.h"
#include "imaging/suites/blend/blend_suite.h"

struct MatteProcs {
  uint8_t fill8;
  uint16_t fill16;
  BlendSuite::MaskedLoop<uint8_t>& scale8;
  BlendSuite::MaskedLoop<uint16_t>& scale16;
};

// Black, white, or else mid-grey.
MatteProcs PickMatteProcs(MaskCombination matte);

constexpr int64_t GetLastByteIndex(int32_t rows, int32_t row_bytes, int32_t alignment) {
  return int64_t{rows} * row_bytes + alignment - 1;
}

// The alignment, a power of two, is lowered for narrow rows.
int64_t AlignRowBytes(int32_t width, int32_t sample_bits, int32_t& alignment);
