#include "optimise/dither/dither_matrices.h"

#include <array>

#include "optimise/dither/noise_texture.h"

namespace {

constexpr std::array<uint8_t, 64> kPattern = [] {
  std::array<uint8_t, 64> pattern{
      0,  32, 8,  40, 2,  34, 10, 42,  //
      48, 16, 56, 24, 50, 18, 58, 26,  //
      12, 44, 4,  36, 14, 46, 6,  38,  //
      60, 28, 52, 20, 62, 30, 54, 22,  //
      3,  35, 11, 43, 1,  33, 9,  41,  //
      51, 19, 59, 27, 49, 17, 57, 25,  //
      15, 47, 7,  39, 13, 45, 5,  37,  //
      63, 31, 55, 23, 61, 29, 53, 21,
  };
  for (uint8_t& threshold : pattern) threshold = uint8_t(threshold * 4);
  return pattern;
}();

}  // namespace

ThresholdMatrix GetPatternMatrix() { return {kPattern.data(), 8}; }
ThresholdMatrix GetNoiseMatrix() { return {kNoiseTexture, 256}; }
