/*
 * Works on one plane at a time: breaks soft values into full or zero, thresholds, replaces zeros
 * and scales samples by an 8-bit mask. Dissolve walks its own rows; the other formulas see one
 * sample and are given to Join or JoinStepped, which do the walking. The references bind each
 * pairing to a name and sample depth.
 */
#include "imaging/suites/blend/blend_formulas16.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/blend/plane_forms.h"

namespace BlendSuite {
namespace {

template <class Sample>
void Dissolve(Sample* plane, int32_t y, int32_t x, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    Sample* samples = PlaneRows{plane, row_bytes}.Row(row);
    for (ptrdiff_t i = 0; i < columns; ++i) {
      // The noise follows x + i and y + row, so tiles of one image join without a seam as long as
      // each passes its own origin.
      const uint8_t noise = NoiseAt(static_cast<uint32_t>(x + i), static_cast<uint32_t>(y + row));
      const uint8_t level = SampleDepth<Sample>::To8(samples[i]);
      // Noise can be 0, and 0 <= 0 would turn an empty sample full, hence the separate test; level
      // 255 passes whatever the noise.
      samples[i] = level != 0 && noise <= level ? SampleDepth<Sample>::kFull : 0;
    }
  }
}

template <class Sample>
Sample Thresholded(Sample, Sample s, Sample threshold, bool invert) {
  // A sample equal to the threshold counts as reaching it: with threshold 128, a sample of 128
  // becomes full, or 0 when inverted.
  return (s < threshold) == invert ? SampleDepth<Sample>::kFull : 0;
}

template <class Sample>
Sample SetIfZero(Sample d, Sample s, Sample value) {
  return s == 0 ? value : d;
}

uint8_t FillIfZero(uint8_t d, uint8_t s) { return SetIfZero<uint8_t>(d, s, 255); }
uint8_t ScaledByInverse(uint8_t x, uint8_t mask) { return Mul8(x, 255 - mask); }
uint16_t Scaled16(uint16_t x, uint8_t mask) { return BlendFormula16::Fade(x, mask); }
// The product is taken in double, so that a mask of 255 gives back exactly x after rounding to
// float.
float ScaledFloat(float x, uint8_t mask) { return static_cast<float>(double{x} * mask * (1.0 / 255)); }

}  // namespace

DissolveLoop<uint8_t>& Dissolve8 = Dissolve;
DissolveLoop<uint16_t>& Dissolve16 = Dissolve;
JoinLoop<uint8_t, uint8_t, bool>& Threshold8 = Join<Thresholded<uint8_t>>;
JoinLoop<uint16_t, uint16_t, bool>& Threshold16 = Join<Thresholded<uint16_t>>;
JoinLoop<float, float, bool>& ThresholdF = Join<Thresholded<float>>;
JoinLoop<uint8_t>& FillWhereZero8 = Join<FillIfZero>;
JoinLoop<uint8_t, uint8_t>& SetWhereZero8 = Join<SetIfZero<uint8_t>>;
JoinLoop<uint16_t, uint16_t>& SetWhereZero16 = Join<SetIfZero<uint16_t>>;
ScaleByMaskLoop<uint8_t>& ScaleByMask8 = JoinStepped<Mul8>;
ScaleByMaskLoop<uint16_t>& ScaleByMask16 = JoinStepped<Scaled16>;
ScaleByMaskLoop<float>& ScaleByMaskF = JoinStepped<ScaledFloat>;

void MultiplyByMask8(const uint8_t* mask, uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t mask_row_bytes,
                     ptrdiff_t row_bytes, ptrdiff_t mask_step, ptrdiff_t step, bool invert) {
  // JoinStepped counts distances in samples, and the row bytes can be passed as they are only
  // because these samples are one byte wide.
  const auto scale = invert ? &JoinStepped<ScaledByInverse, uint8_t> : &ScaleByMask8;
  scale(mask, plane, rows, columns, mask_row_bytes, row_bytes, mask_step, step);
}

}  // namespace BlendSuite
