// The forms of arguments of `blend_suite.h` as loops around any formula.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace BlendSuite {

// Works in place. The factor has the same type as the samples, so it must already be given at
// their depth.
template <class Sample>
void Scale(Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, Sample factor) {
  ForSamples(
      rows, columns, [factor](Sample& d) { d = SampleDepth<Sample>::Mul(d, factor); }, PlaneRows{plane, row_bytes});
}

// destination = kJoin(destination, source, extra...)
template <auto kJoin, class Sample, class... Extra>
void Join(const Sample* source, Sample* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
          ptrdiff_t destination_row_bytes, Extra... extra) {
  // The source sample arrives as a copy and the destination as a reference, so the formula still
  // gets both old values when the two planes are the same. The extras are captured by value and
  // stay constant over the plane.
  ForSamples(
      rows, columns, [=](Sample s, Sample& d) { d = kJoin(d, s, extra...); }, PlaneRows{source, source_row_bytes},
      PlaneRows{destination, destination_row_bytes});
}

// destination = kBlend(destination, source, mask, extra...)
template <auto kBlend, class Sample, class Mask, class... Extra>
void Masked(const Sample* source, Sample* destination, const Mask* mask, int32_t rows, int32_t columns,
            ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes, Extra... extra) {
  // The mask has a type of its own, so an 8-bit mask can lie over 16-bit or float samples; each
  // plane brings its own row bytes.
  ForSamples(
      rows, columns, [=](Sample s, Sample& d, Mask m) { d = kBlend(d, s, m, extra...); },
      PlaneRows{source, source_row_bytes}, PlaneRows{destination, destination_row_bytes},
      PlaneRows{mask, mask_row_bytes});
}

// One constant takes the place of the source plane. Unlike in Masked, the mask must have the depth
// of the samples.
template <auto kBlend, class Sample>
void ConstMasked(Sample constant, Sample* destination, const Sample* mask, int32_t rows, int32_t columns,
                 ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes) {
  ForSamples(
      rows, columns, [constant](Sample& d, Sample m) { d = kBlend(d, constant, m); },
      PlaneRows{destination, destination_row_bytes}, PlaneRows{mask, mask_row_bytes});
}

// For formulas that read no source.
template <auto kBlend, class Sample>
void Adjust(Sample* destination, const Sample* mask, int32_t rows, int32_t columns, ptrdiff_t destination_row_bytes,
            ptrdiff_t mask_row_bytes) {
  // The 0 only fills the source argument, so a formula that does read its source would blend
  // towards 0.
  ConstMasked<kBlend>(Sample{0}, destination, mask, rows, columns, destination_row_bytes, mask_row_bytes);
}

// plane = kJoin(plane, mask), with all distances in samples.
template <auto kJoin, class Sample>
void JoinStepped(const uint8_t* mask, Sample* plane, int32_t rows, int32_t columns, ptrdiff_t mask_row_step,
                 ptrdiff_t row_step, ptrdiff_t mask_step, ptrdiff_t step) {
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      // With a row step of 400 and a step of 4, sample 3 of row 2 is at 812. Since the steps are
      // signed and multiplied out, a negative one walks backwards from the given pointer, and a
      // mask step of 0 uses one mask value for the whole row.
      Sample& sample = plane[row * row_step + i * step];
      sample = kJoin(sample, mask[row * mask_row_step + i * mask_step]);
    }
  }
}

}  // namespace BlendSuite
