// Filters that first choose one of the nine pixels around each pixel, and fetch it afterwards. A code is 0 to 8, row by
// row from the top left; 4 is the pixel itself.
#pragma once

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// Writes the code of the darkest pixel.
void MinNeighbourCodeKernel(KernelArea<uint8_t> area);

// Replace the codes in the destination: by the pixel that they name, or the darker or lighter of it and the centre.
void TakeNeighbourKernel(KernelArea<uint8_t> area);
void DarkerNeighbourKernel(KernelArea<uint8_t> area);
void LighterNeighbourKernel(KernelArea<uint8_t> area);

// Any code but 4, from the noise generator.
void RandomCodeKernel(uint8_t* codes, int32_t count);
// Row y is the pattern from `row_offsets[offset.v + y] + offset.h` on.
void CopyRowsByOffsetKernel(PlaneRows<uint8_t> destination, int32_t rows, int32_t columns, const uint8_t* pattern,
                            const uint16_t* row_offsets, VPoint offset);

// Each pixel takes the mean around its calmest neighbour. Reach 2.
void FacetKernel(KernelArea<uint8_t> area);

// These use the context's pattern of codes.
void DiffuseKernel(KernelArea<uint8_t> area, const FilterContext& context);
void DiffuseDarkenKernel(KernelArea<uint8_t> area, const FilterContext& context);
void DiffuseLightenKernel(KernelArea<uint8_t> area, const FilterContext& context);

}  // namespace FilterSuite
