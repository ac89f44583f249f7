#pragma once

#include <cstdint>

#include "imaging/effects/effect_buffer.h"

// The blur of effect masks: along the rows, then along the columns, with the weights 1, 2 … radius … 2, 1. Its cost
// for a pixel doesn't depend on the radius. There is nothing, 0, around the source, so that a shape fades out over
// radius - 1 pixels beyond it. The result covers `area`, which may lie anywhere; no sample depends on that choice.
class TentBlurPlan {
 public:
  explicit TentBlurPlan(int32_t size);  // rounded up to a radius of 2 to 250 whole pixels

  int32_t GetRadius() const { return radius_; }

  // Fractions are cut off up to a radius of 50, and rounded above it.
  EffectBuffer<uint16_t> Blur8To16(const EffectBuffer<uint8_t>& source, const GRect& area) const;
  // Fractions are cut off.
  EffectBuffer<uint16_t> Blur16(const EffectBuffer<uint16_t>& source, const GRect& area) const;

  struct ByteOptions {
    int32_t gain_percent = 0;     // with 16 bits of fraction; 50 % make the result half as bright again
    bool gain_in_kernel = false;  // the result is inverted first, and then gets the gain
    bool own_kernels = false;     // only 8 bits are kept between the passes; fails together with `gain_in_kernel`
  };
  EffectBuffer<uint8_t> Blur8(const EffectBuffer<uint8_t>& source, const GRect& area, const ByteOptions& options) const;

 private:
  int32_t radius_;
};

// What a weighted sum of 16-bit samples comes to as a byte. `scale` is 1 / radius² with 20 bits of fraction.
uint8_t ScaleTentSum(int64_t sum, int64_t scale);
// 255 less that, times a factor with 16 bits of fraction.
uint8_t InvertTentSum(int64_t sum, int64_t scale, int32_t factor);
