/*
 * Converts planes of samples to accumulators and back, and blends two planes with an accumulator
 * as correction. Masks decide in each writing kernel which pixels are touched; only the blend also
 * uses them as weights. Values keep a binary fraction in the accumulator, and are rounded and
 * clamped when they return to samples.
 */
#include "imaging/filters/kernels/regions/accumulators.h"

namespace FilterSuite {
namespace {

template <class Sample>
Sample BlendPixel(const Patch& source, const Patch& other, int64_t correction, int64_t weight, BlendOptions options) {
  constexpr bool kIsDeep = sizeof(Sample) == 2;
  constexpr int64_t kWhole = kIsDeep ? 16256 : kFull8 * kFull8;
  constexpr int64_t kRootOfWhole = kIsDeep ? 127 : kFull8;
  constexpr int kShift = kIsDeep ? 14 : 16;
  if constexpr (kIsDeep) {
    // The product of two masks reaches 65025, a quarter of which is 16256, the whole for 16 bits.
    // The smaller scale goes with the shift of 14.
    weight = (weight + 2) >> 2;
    correction = ((correction >> (options.shifts ? 16 : 0)) + 128) >> 8;
  } else {
    correction = (correction + 32768) >> (options.shifts ? 24 : 16);
  }
  const auto grain = [](const Patch& p, int64_t share) {
    const int64_t root = IntegerSquareRoot(share);
    // The gain is 0 when a plane has no share or all of it, and greatest in between: a share of
    // 16129 has the root 127, so (255 - 127) * 127 >> 3 = 2032, about a 32nd of the whole.
    return (9 * p.c - p.Sum()) * ((kRootOfWhole - root) * root >> 3);
  };
  const int64_t sum = grain(source, weight) + grain(other, kWhole - weight) + weight * (source.c + correction) +
                      (kWhole * (options.doubles ? 2 : 1) - weight) * other.c;
  // A 128th more turns the shift into a division by the whole.
  return ClampSample<Sample>((((sum + 64) >> 7) + sum + (1 << (kShift - 1))) >> kShift);
}

}  // namespace

template <class Sample>
void AccumulatorFromPlaneKernel(PlaneRows<const Sample> source, PlaneRows<int32_t> accumulator, int32_t rows,
                                int32_t columns, bool smooths) {
  ForSamples(
      rows, columns, [](Sample sample, int32_t& value) { value = sample << kAccumulatorShift<Sample>; }, source,
      accumulator);
  if (!smooths) return;
  // Reads the source and not the accumulator, so no smoothed value enters the next. Planes of
  // fewer than three rows or columns stay unsmoothed.
  for (int32_t y = 1; y < rows - 1; ++y) {
    for (int32_t x = 1; x < columns - 1; ++x) {
      const Patch p = Patch::At(source.Row(y) + x, StrideOf(source));
      // The weights add up to 16, hence 4 bits less of shift: a flat 10 in 8 bits gives 160 << 12,
      // the same as 10 << 16.
      accumulator.Row(y)[x] = (4 * p.c + 2 * p.Cross() + p.Corners()) << (kAccumulatorShift<Sample> - 4);
    }
  }
}

template <class Sample>
void AccumulatorFromDifferenceKernel(PlaneRows<const Sample> first, PlaneRows<const Sample> second,
                                     PlaneRows<int32_t> accumulator, int32_t rows, int32_t columns, bool negates) {
  // A plane must be passed for the second even when it isn't used, so the first stands in for it.
  ForSamples(
      rows, columns,
      [=](Sample a, Sample b, int32_t& value) { value = ((negates ? 0 : b) - a) << kAccumulatorShift<Sample>; }, first,
      negates ? first : second, accumulator);
}

template <class Sample>
void AccumulatorToPlaneKernel(PlaneRows<const int32_t> accumulator, PlaneRows<Sample> destination, int32_t rows,
                              int32_t columns, PlaneRows<const uint8_t> mask) {
  constexpr int64_t kHalf = 1 << (kAccumulatorShift<Sample> - 1);
  const RegionMasks masks{mask};
  for (int32_t y = 0; y < rows; ++y) {
    for (int32_t x = 0; x < columns; ++x) {
      if (masks.First(y, x) == 0) continue;
      // Two and a half levels of 8 bits are 163840; half a level more makes 196608 >> 16 = 3. The
      // 64-bit half keeps the addition from overflowing.
      destination.Row(y)[x] = ClampSample<Sample>((accumulator.Row(y)[x] + kHalf) >> kAccumulatorShift<Sample>);
    }
  }
}

template <class Sample>
void MaskedCopyKernel(KernelArea<Sample> area, const RegionMasks& masks) {
  for (int32_t y = 0; y < area.rows; ++y) {
    for (int32_t x = 0; x < area.columns; ++x) {
      if (masks.First(y, x) != 0 && masks.Second(y, x) != 0) area.destination.Row(y)[x] = area.source.Row(y)[x];
    }
  }
}

// The patches read neighbours that the loop may have passed already, so the destination must not
// overlap the source or the other plane.
template <class Sample>
void TexturePreservingBlendKernel(KernelArea<Sample> area, PlaneRows<const Sample> other,
                                  PlaneRows<const int32_t> accumulator, const RegionMasks& masks,
                                  BlendOptions options) {
  for (int32_t y = 0; y < area.rows; ++y) {
    for (int32_t x = 0; x < area.columns; ++x) {
      // Comes before the patches are read, so pixels outside the first mask need no neighbours.
      if (masks.First(y, x) == 0) continue;
      const int32_t weight = masks.First(y, x) * masks.Second(y, x);
      const Patch source = Patch::At(area.source.Row(y) + x, StrideOf(area.source));
      area.destination.Row(y)[x] = weight == 0
                                       ? Sample(source.c)
                                       : BlendPixel<Sample>(source, Patch::At(other.Row(y) + x, StrideOf(other)),
                                                            accumulator.Row(y)[x], weight, options);
    }
  }
}

INSTANTIATE_FOR_INTEGERS(AccumulatorFromPlaneKernel);
INSTANTIATE_FOR_INTEGERS(AccumulatorFromDifferenceKernel);
INSTANTIATE_FOR_INTEGERS(AccumulatorToPlaneKernel);
INSTANTIATE_FOR_INTEGERS(MaskedCopyKernel);
INSTANTIATE_FOR_INTEGERS(TexturePreservingBlendKernel);

}  // namespace FilterSuite
