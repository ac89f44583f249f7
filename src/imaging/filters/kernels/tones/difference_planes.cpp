/*
 * Takes the signed difference of two planes, adds such a difference to a plane, or sends the
 * distance between two planes through a tone blend. Results are limited to the range of their
 * type.
 */
#include "imaging/filters/kernels/tones/difference_planes.h"

namespace FilterSuite {

template <class Sample>
void SignedDifference(PlaneRows<const Sample> first, PlaneRows<const Sample> second, PlaneRows<int16_t> difference,
                      int32_t rows, int32_t columns) {
  // 8-bit differences fit as they are; with 16 bits, 0 and 40000 give 32767.
  ForSamples(
      rows, columns, [](Sample a, Sample b, int16_t& result) { result = Saturate<int16_t>(b - a); }, first, second,
      difference);
}

template <class Sample>
void AddSignedDifference(PlaneRows<const int16_t> difference, PlaneRows<Sample> target, int32_t rows, int32_t columns) {
  ForSamples(
      rows, columns, [](int16_t change, Sample& sample) { sample = ClampSample<Sample>(sample + change); }, difference,
      target);
}

template <class Sample>
void MaskedDifferenceTone(KernelArea<Sample> area, const MaskedTones<Sample>& tones) {
  const ToneBlend blend(tones);
  for (int32_t y = 0; y < area.rows; ++y) {
    for (int32_t x = 0; x < area.columns; ++x) {
      const int32_t reference = area.source.Row(y)[x];
      Sample& target = area.destination.Row(y)[x];
      // Equal pixels stay equal, whatever the tones make of 0.
      if (target == reference) continue;
      const int32_t departure = blend.MaskedToneOfValue(std::abs(target - reference), y, x);
      // The tones see only the distance; the side is kept. With a reference of 100 and a target of
      // 70, a tone of 50 for 30 gives 50.
      target = ClampSample<Sample>(target > reference ? reference + departure : reference - departure);
    }
  }
}

INSTANTIATE_FOR_INTEGERS(SignedDifference);
INSTANTIATE_FOR_INTEGERS(AddSignedDifference);
INSTANTIATE_FOR_INTEGERS(MaskedDifferenceTone);

}  // namespace FilterSuite
