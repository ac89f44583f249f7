// Kernels that give all pixels of a cell their rounded mean.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// Averages so many whole cells down and across.
void BlockAverageKernel(PlaneRows<const uint8_t> source, PlaneRows<uint8_t> destination, VPoint cells,
                        VPoint cell_size);

// Cells begin at the corner of the area; those at the right and bottom are cut off.
void SquareCellsKernel(KernelArea<uint8_t> area, int32_t cell_size);

// The context's cells, which cover its area in the same way. The source must hold every cell that the piece touches;
// what the piece has outside of them is copied.
void MosaicKernel(KernelArea<uint8_t> area, const FilterContext& context);

}  // namespace FilterSuite
