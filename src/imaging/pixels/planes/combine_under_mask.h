#pragma once

#include <cstdint>

#include "imaging/pixels/planes/pixel_plane.h"

// What becomes of a plane where its mask isn't full.
enum class MaskCombination {
  kCut,  // the fill value where the mask is 0
  kTowardZero,
  kTowardCentre,
  kTowardFull,
};

// Puts a processed plane back under a layer's transparency. Without a mask it is a copy. The source may be the
// destination.
void CombineUnderMask(const CountedBlockRef& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                      MaskCombination combination, uint8_t fill = 0);
