// The way into and out of the planes that fills work in: 32 bits, with a level of 8 bits times 65536 or one of 16 bits
// times 256. The templates serve both.
#pragma once

#include "imaging/filters/kernels/kernel_area.h"

namespace FilterSuite {

template <class Sample>
inline constexpr int kAccumulatorShift = sizeof(Sample) == 1 ? 16 : 8;

// The pixels to work on, and which of all are usable at all. One without an address is full everywhere.
struct RegionMasks {
  PlaneRows<const uint8_t> first{};
  PlaneRows<const uint8_t> second{};

  bool HasSecond() const { return second.base != nullptr; }
  uint8_t First(ptrdiff_t row, ptrdiff_t column) const { return first.base ? first.Row(row)[column] : kFull8; }
  uint8_t Second(ptrdiff_t row, ptrdiff_t column) const { return second.base ? second.Row(row)[column] : kFull8; }

  RegionMasks MovedBy(ptrdiff_t rows, ptrdiff_t columns) const {
    return {first.base ? Moved(first, rows, columns) : first, second.base ? Moved(second, rows, columns) : second};
  }
};

// Smoothing weighs 1, 2, 1 both ways, and leaves the outermost pixels as they are.
template <class Sample>
void AccumulatorFromPlaneKernel(PlaneRows<const Sample> source, PlaneRows<int32_t> accumulator, int32_t rows,
                                int32_t columns, bool smooths);
// Second minus first; with `negates` the second counts as 0 and isn't read.
template <class Sample>
void AccumulatorFromDifferenceKernel(PlaneRows<const Sample> first, PlaneRows<const Sample> second,
                                     PlaneRows<int32_t> accumulator, int32_t rows, int32_t columns, bool negates);

// These two write where no mask is 0.
template <class Sample>
void AccumulatorToPlaneKernel(PlaneRows<const int32_t> accumulator, PlaneRows<Sample> destination, int32_t rows,
                              int32_t columns, PlaneRows<const uint8_t> mask);
template <class Sample>
void MaskedCopyKernel(KernelArea<Sample> area, const RegionMasks& masks);

struct BlendOptions {
  bool shifts = false;   // the correction has 8 bits more of fraction, with 16 bits 16 more
  bool doubles = false;  // the other plane counts once more
};

// Mixes the area's source, plus the accumulator, with another plane by the product of the masks. A plain mix would dull
// the grain of both; their Laplacians make up for it. Where the first mask is 0 nothing is written, where the second is
// the source. Reach 1.
template <class Sample>
void TexturePreservingBlendKernel(KernelArea<Sample> area, PlaneRows<const Sample> other,
                                  PlaneRows<const int32_t> accumulator, const RegionMasks& masks, BlendOptions options);

}  // namespace FilterSuite
