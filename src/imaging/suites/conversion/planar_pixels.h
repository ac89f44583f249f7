#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/row_loops.h"

// Maps the pixels of some planes to those of others, which may be the same: `map` gets an array of a pixel's samples,
// and answers one of its results.
template <class Sample, size_t kIn, size_t kOut, class Map>
void MapPlanarPixels(std::array<const Sample*, kIn> in, std::array<Sample*, kOut> out, int32_t rows, int32_t columns,
                     ptrdiff_t in_row_bytes, ptrdiff_t out_row_bytes, const Map& map) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      std::array<Sample, kIn> pixel;
      for (size_t k = 0; k < kIn; ++k) pixel[k] = PlaneRows{in[k], in_row_bytes}.Row(row)[i];
      const std::array<Sample, kOut> results = map(pixel);
      for (size_t k = 0; k < kOut; ++k) PlaneRows{out[k], out_row_bytes}.Row(row)[i] = results[k];
    }
  }
}
