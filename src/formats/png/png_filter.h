#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "foundation/png/png_prediction.h"

// Writes the filter's number and the row as differences from what the filter predicts. `above` is the row before, or
// zeros; `pixel_bytes` is the distance to the same sample of the pixel on the left.
void FilterRowWith(PngFilter filter, std::span<const uint8_t> row, const uint8_t* above, size_t pixel_bytes,
                   uint8_t* filtered);

// Finds a filter for each row of a PNG picture.
class PngRowFilter {
 public:
  explicit PngRowFilter(size_t pixel_bytes) : pixel_bytes_(pixel_bytes) {}

  // Takes the filter whose result is closest to 0.
  void FilterRow(std::span<const uint8_t> row, const uint8_t* above, uint8_t* filtered);

 private:
  size_t pixel_bytes_;
  std::vector<uint8_t> best_;
  std::vector<uint8_t> candidate_;
};
