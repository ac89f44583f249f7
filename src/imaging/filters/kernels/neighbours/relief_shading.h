// Lights a surface of heights, and tells how much brighter and how much darker than level ground each pixel is.
#pragma once

#include "imaging/filters/kernels/kernel_area.h"

namespace FilterSuite {

struct ReliefLight {
  int32_t z;
  int32_t x;
  int32_t y;
  int32_t flatness;  // the square of the upright part of the surface's normal
};

// `heights` begins one row above and one column left of the area.
void ReliefShading(PlaneRows<const uint16_t> heights, PlaneRows<uint8_t> highlight, PlaneRows<uint8_t> shadow,
                   int32_t rows, int32_t columns, const ReliefLight& light);
// Both are 0 where the mask is.
void MaskedReliefShading(PlaneRows<const uint16_t> heights, PlaneRows<const uint8_t> mask, PlaneRows<uint8_t> highlight,
                         PlaneRows<uint8_t> shadow, int32_t rows, int32_t columns, const ReliefLight& light);

}  // namespace FilterSuite
