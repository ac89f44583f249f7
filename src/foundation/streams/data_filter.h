#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

namespace Trellis {

// Turns a run of bytes into another one, piece by piece.
class DataFilter {
 public:
  struct Counts {
    size_t consumed = 0;
    size_t produced = 0;
  };

  virtual ~DataFilter() = default;

  // Goes on until the input is used up or the output is full. `is_final`: no input follows this.
  virtual Counts Filter(std::span<const uint8_t> input, std::span<uint8_t> output, bool is_final) = 0;
};

}  // namespace Trellis

// Lets the bytes through as they are.
class NullFilter : public Trellis::DataFilter {
 public:
  Counts Filter(std::span<const uint8_t> input, std::span<uint8_t> output, bool) override {
    const size_t count = std::min(input.size(), output.size());
    std::copy_n(input.begin(), count, output.begin());
    return {count, count};
  }
};
