#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// How much dithering a pixel gets, from 0 to 1, by its weight in a zone: all of `percent` where the weight is 255, and
// where it is 0 `floor` percent of that.
class DitherAmounts {
 public:
  DitherAmounts(int percent, int floor) {
    const double range = float(percent - percent * floor / 100.0);
    for (int weight = 0; weight < 256; ++weight) {
      amounts_[size_t(weight)] = float((percent - (255 - weight) * range / 255) / 100);
    }
  }

  float operator[](uint8_t weight) const { return amounts_[weight]; }

 private:
  std::array<float, 256> amounts_;
};
