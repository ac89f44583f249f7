// Kernels that pick one pixel of a window by its rank: the least, the greatest or the middle one. 8 and 16 bits.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// The context says whether these three take the minimum or the maximum.
template <class Sample>
void MinMaxOfThree(PlaneRows<const Sample> first, PlaneRows<const Sample> second, PlaneRows<const Sample> third,
                   PlaneRows<Sample> destination, int32_t rows, int32_t columns, const FilterContext& context);
// Works over a square of nine pixels or a cross of five.
template <class Sample>
void MinMax3x3Pass(KernelArea<Sample> area, bool is_square, const FilterContext& context);
// Makes as many 3 x 3 passes as the context's radius.
template <class Sample>
void RepeatedMinMaxKernel(KernelArea<Sample> area, const FilterContext& context);

// The median over a square of the context's radius. With 8 bits the time doesn't grow with it.
template <class Sample>
void MedianKernel(KernelArea<Sample> area, const FilterContext& context);
void Median3x3Kernel(KernelArea<uint8_t> area);

// A pixel with those above and below it: the least in bits 16 to 23, the greatest in the lowest byte.
uint32_t SortThreeColumn(const uint8_t* centre, ptrdiff_t row_bytes);

}  // namespace FilterSuite
