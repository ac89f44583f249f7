#pragma once

#include <cstddef>
#include <cstdint>

// Thresholds from 0 to 255, repeated over the whole picture: where one is low, dark or transparent pixels appear first.
struct ThresholdMatrix {
  const uint8_t* values;
  int size;  // of a side, a power of two

  // The pattern stands one column to the right of the picture's origin.
  uint8_t At(int32_t x, int32_t y) const {
    const auto wrap = [&](int32_t position) { return size_t(position & (size - 1)); };
    return values[wrap(y) * size_t(size) + wrap(x - 1)];
  }
};

ThresholdMatrix GetPatternMatrix();  // Bayer's pattern, 8 x 8
ThresholdMatrix GetNoiseMatrix();    // blue noise, 256 x 256: as even as a pattern, without showing one
