// The arithmetic of `sample_math.h` chosen by the sample type, so that a loop is written once for all depths.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/sample_math.h"
#include "imaging/suites/shared_tables.h"

// Gives each sample type its full scale, its half and its operations under the same static names,
// so that templates such as `Unmatte` and `MulSigned` find them at compile time. Types without a
// specialisation don't compile. The one for floats has no `Mix`, `Divide` or `Clamp`, so `Unmatte`
// serves integers only.
template <class Sample>
struct SampleDepth;

template <>
struct SampleDepth<uint8_t> {
  static constexpr uint8_t kFull = kFull8;
  static constexpr uint8_t kHalf = 128;

  static constexpr uint8_t Mul(uint8_t x, uint8_t y) { return Mul8(x, y); }
  static constexpr uint8_t Mix(uint8_t d, uint8_t s, uint8_t weight) { return Lerp8(d, s, weight); }
  static uint8_t Divide(uint8_t n, uint8_t c) { return Quotient8(n, c); }
  static constexpr uint8_t Clamp(int32_t x) { return Clamp8(x); }
  static constexpr uint8_t From8(uint8_t x) { return x; }
  static constexpr uint8_t To8(uint8_t x) { return x; }
};

template <>
struct SampleDepth<uint16_t> {
  static constexpr uint16_t kFull = kFull16;
  static constexpr uint16_t kHalf = kFull16 / 2;

  static constexpr uint16_t Mul(uint16_t x, uint16_t y) { return Mul15(x, y); }
  static constexpr uint16_t Mix(uint16_t d, uint16_t s, uint16_t weight) { return Mix15(d, s, weight); }
  static constexpr uint16_t Divide(uint16_t n, uint16_t c) { return Divide16(n, c); }
  static constexpr uint16_t Clamp(int32_t x) { return static_cast<uint16_t>(std::clamp(x, 0, kFull16)); }
  static constexpr uint16_t From8(uint8_t x) { return Sample8To16(x); }
  // A uint16_t can exceed full scale: without the limit 65535 would come to 510, and be cut to
  // 254.
  static constexpr uint8_t To8(uint16_t x) { return Sample16To8(std::min(x, kFull)); }
};

template <>
struct SampleDepth<float> {
  static constexpr float kFull = 1.0f;
  static constexpr float kHalf = 0.5f;

  static constexpr float Mul(float x, float y) { return x * y; }
  static constexpr float From8(uint8_t x) { return Sample8ToFloat(x); }
  static constexpr uint8_t To8(float x) { return SampleFloatTo8(x); }
};

// The colour that gives `matted` when it lies over the matte with this alpha.
template <class Sample>
Sample Unmatte(Sample matted, Sample alpha, Sample matte) {
  using Depth = SampleDepth<Sample>;
  // The smaller value is taken from the larger, as `Divide` takes no negative numbers. In 16 bits,
  // 20000 over a matte of 10000 with alpha 16384 gives 10000 + 20000 = 30000.
  return Depth::Clamp(matted > matte ? matte + Depth::Divide(matted - matte, alpha)
                                     : matte - Depth::Divide(matte - matted, alpha));
}

// A signed distance times a weight, rounded alike on both sides of 0.
template <class Sample>
constexpr int32_t MulSigned(int32_t distance, Sample weight) {
  // The distance without its sign must fit `Sample`. For bytes, -3 with weight 128 gives -2, just
  // as 3 gives 2.
  const int32_t size = SampleDepth<Sample>::Mul(static_cast<Sample>(distance < 0 ? -distance : distance), weight);
  return distance < 0 ? -size : size;
}
