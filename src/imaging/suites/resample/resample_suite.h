// Resamples planes along one axis at a time, by tables that the caller has made.
//
// Rectangles are given as in `MemorySuite`; rows and columns count the destination. The templates serve uint8_t,
// uint16_t and float samples. The source must hold valid samples as far beyond its edges as a kernel reaches.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>

#include "imaging/suites/suite_table.h"

namespace ResampleSuite {

// `taps` weights for each of 128 positions between two samples; 16384 is the weight 1.
struct Kernel {
  static constexpr int kPhases = 128;
  static constexpr int kWeightBits = 14;

  int32_t taps = 0;
  std::span<const int16_t> weights;
};

// --- The nearest sample. The tables hold coordinates, in which `source` lies at the origin given.

template <class Sample>
void NearestByTables(const Sample* source, Sample* destination, int32_t rows, int32_t columns, int32_t origin_row,
                     int32_t origin_column, const int32_t* row_table, const int32_t* column_table,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
void NearestByTables1(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t origin_row,
                      int32_t origin_column, int32_t source_bit_offset, int32_t destination_bit_offset,
                      const int32_t* row_table, const int32_t* column_table, ptrdiff_t source_row_bytes,
                      ptrdiff_t destination_row_bytes);

// --- Means of boxes. Each column or row takes the next `counts` samples; one with a count of 0 stays as it is.
//
// Bytes are divided by a reciprocal that is rounded down, so that an exact quotient may come out one lower: always
// downwards, and across for more than 8 samples.

template <class Sample>
void BoxReduceH(const Sample* source, Sample* destination, int32_t rows, int32_t columns, const int32_t* counts,
                ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
template <class Sample>
void BoxReduceV(const Sample* source, Sample* destination, int32_t rows, int32_t columns, const int32_t* counts,
                ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// The rounded mean of each block.
void BlockAverage8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t source_step, ptrdiff_t destination_row_bytes,
                   ptrdiff_t destination_step, int32_t block_width, int32_t block_height);

// --- Kernels. The taps of a column or row begin at its position + 1 - taps / 2.
//
// Without taps, bytes are copied from position + 1, and deeper samples become 0.

template <class Sample>
void KernelPassH(const Kernel& kernel, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                 const int32_t* positions, const uint8_t* phases, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes);
template <class Sample>
void KernelPassV(const Kernel& kernel, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                 const int32_t* positions, const uint8_t* phases, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes);

// Samples that `ResampleRows` may read before and behind each row.
constexpr int32_t MarginBefore(int32_t taps) { return std::max(3, 1 + (taps + 1) / 2); }
constexpr int32_t MarginBehind(int32_t taps) { return 3 + taps / 2; }

// Scales and shifts each row by itself: its `width` samples come to `scales` / 256 of them from `offsets` / 256 on.
// What lies beside that gets the third sample before or behind the row, and a row of scale 0 the one before.
template <class Sample>
void ResampleRows(const Kernel& kernel, const Sample* source, Sample* destination, int32_t rows, int32_t width,
                  int32_t columns, const int32_t* offsets, const int32_t* scales, ptrdiff_t source_row_bytes,
                  ptrdiff_t destination_row_bytes, bool nearest);

// Column j of a row is taken at 2048 * (b + j * b_step) / (d + j * d_step). All four have 5 bits of fraction.
struct ProjectedRow {
  int64_t b_step = 0;
  int64_t b = 0;
  int64_t d_step = 0;
  int64_t d = 0;
};

// The taps begin at the position itself. Beside the row stands the second sample before or behind it.
void ProjectRows8(const Kernel& kernel, const uint8_t* source, uint8_t* destination, int32_t rows, int32_t width,
                  int32_t columns, const ProjectedRow* projections, ptrdiff_t source_row_bytes,
                  ptrdiff_t destination_row_bytes, bool nearest);

// In the table the procedures lack the kernel argument, and use the one installed here. Answers `taps`.
uint16_t SetResampleKernel(uint16_t taps, const int16_t* weights);

// Code "rsmp", 47 slots.
SuiteTable Table();

}  // namespace ResampleSuite
