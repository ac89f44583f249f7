/*
 * Picks the fill levels and scaling loops that matte a plane, and works out padded row sizes.
 */
#include "imaging/filters/filter_support.h"

#include "imaging/suites/sample_math.h"

MatteProcs PickMatteProcs(MaskCombination matte) {
  using namespace BlendSuite;
  if (matte == MaskCombination::kTowardZero) return {0, 0, ScaleTowardZero8, ScaleTowardZero16};
  if (matte == MaskCombination::kTowardFull) return {kFull8, kFull16, ScaleTowardFull8, ScaleTowardFull16};
  return {128, kFull16 / 2, ScaleTowardCentre8, ScaleTowardCentre16};
}

int64_t AlignRowBytes(int32_t width, int32_t sample_bits, int32_t& alignment) {
  while (alignment > 1 && alignment >= 2 * int64_t{width}) alignment /= 2;
  // Width 5 at 16 bits with alignment 16: the loop stops at 8, and 10 bytes round up to 16.
  return (int64_t{width} * (sample_bits / 8) + alignment - 1) & -int64_t{alignment};
}
