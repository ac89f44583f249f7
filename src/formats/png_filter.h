#pragma once

#include <cstdint>
#include <span>
#include <vector>

// Filters the rows of a PNG picture. A row is replaced by its differences from its neighbours, which compress better.
class PngRowFilter {
 public:
  // `pixel_bytes` is the distance to the same sample of the pixel on the left.
  explicit PngRowFilter(size_t pixel_bytes) : pixel_bytes_(pixel_bytes) {}

  // Writes the filter's number and the filtered row, taking the filter whose result is closest to 0. `above` is the
  // row before, or zeros.
  void FilterRow(std::span<const uint8_t> row, const uint8_t* above, uint8_t* filtered);

 private:
  size_t pixel_bytes_;
  std::vector<uint8_t> best_;
  std::vector<uint8_t> candidate_;
};

// Undoes a filter in place; a number without a filter leaves the row as it is.
void UnfilterRow(uint8_t filter, std::span<uint8_t> row, const uint8_t* above, size_t pixel_bytes);
