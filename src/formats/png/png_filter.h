#pragma once

#include <cstdint>
#include <span>
#include <vector>

enum class PngFilter : uint8_t { kNone, kSub, kUp, kAverage, kPaeth };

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

// Undoes a filter in place; a number without a filter leaves the row as it is.
void UnfilterRow(uint8_t filter, std::span<uint8_t> row, const uint8_t* above, size_t pixel_bytes);
