// What joins a filter's result with a selection and with a layer's transparency. Outside its bounds a mask counts as 0.
// Without one of the planes nothing happens.
#pragma once

#include <cstdint>

#include "imaging/pixels/planes/combine_under_mask.h"
#include "imaging/pixels/planes/plane_array.h"

// Brings the source back as far as the mask isn't full, in the slots that both arrays have.
void MergeThroughMask(const PlaneArray& source, const PlaneArray& destination, const CountedBlockRef& mask,
                      const GRect& area);
void MergeSinglePlaneThroughMask(const CountedBlockRef& source, const CountedBlockRef& destination,
                                 const CountedBlockRef& mask, const GRect& area);

// Brings the source back only where the mask is 0.
void RestoreUnselected(const CountedBlockRef& source, const CountedBlockRef& destination, const CountedBlockRef& mask,
                       const VRect& area);

// The source, moved towards the value by the mask; without a mask the value.
void FillThroughMask(const CountedBlockRef& source, const CountedBlockRef& destination, const VRect& area,
                     const CountedBlockRef& mask, uint8_t value);

// Undoes `CombineUnderMask` towards black, white or else mid-grey, in place.
void CompensateTransparency(MaskCombination matte, const CountedBlockRef& transparency, const CountedBlockRef& target,
                            const VRect& area);
