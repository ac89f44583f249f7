// Changes the resolution of 8-bit planes by whole factors. Rectangles are given as in `MemorySuite`; rows and columns
// count the smaller of the two planes.
#pragma once

#include <cstddef>
#include <cstdint>
#include <span>

#include "imaging/suites/suite_table.h"

namespace RasterSuite {

// The sum of each block, modulo 256: for a plane of 0 and 1, how many are set.
void RastBlockSum(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                  ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t block_width,
                  int32_t block_height);

// What the table says of the whole sum. Its last entry stands for all greater sums.
void RastBlockSumLookup(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t block_width,
                        int32_t block_height, std::span<const uint8_t> table);

// The mean of the covered samples of each block. The mask says how many they are; the others must be 255. Where it is
// 0 the destination stays.
void RastMaskedBlockAverage(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows,
                            int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes,
                            ptrdiff_t mask_row_bytes, int32_t block_width, int32_t block_height);

// Makes a block of each sample.
void RastReplicate(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t block_width,
                   int32_t block_height);

// Code "rast", 4 slots.
SuiteTable Table();

}  // namespace RasterSuite
