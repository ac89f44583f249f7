// Takes runs of pixels from straight lines through a source, and walks trapezoids row by row to map a texture onto them
// or to fill them. A pixel belongs to a span when its centre lies between the edges, or on one.
#pragma once

#include <cstddef>
#include <cstdint>

namespace ResampleSuite {

struct SourceSize {
  int32_t rows = 0;
  int32_t columns = 0;
};

// Takes `count` pixels from (x, y) on, (dx, dy) apart. The planes have no type here, so that one walk serves all
// depths.
using LineSampler = void(float x, float y, float dx, float dy, const void* source, void* destination, SourceSize size,
                         int32_t count, ptrdiff_t source_row_bytes);

// For equal depths, and between 8 and 16 bits. With `kBounded`, pixels outside the source stay as they are; without it
// there must be none.
template <class Source, class Destination, bool kBounded>
void SampleLine(float x, float y, float dx, float dy, const void* source, void* destination, SourceSize size,
                int32_t count, ptrdiff_t source_row_bytes);

// Where a side of a trapezoid crosses the first row, which place of the source belongs there, and how both move by a
// row.
struct PolygonEdge {
  float x = 0;
  float x_step = 0;
  float source_x = 0;
  float source_y = 0;
  float source_x_step = 0;
  float source_y_step = 0;
};

// A sample of the destination has 1 << `sample_shift` bytes.
void ScanPolygon(LineSampler* sampler, const void* source, void* destination, SourceSize size, PolygonEdge first,
                 PolygonEdge second, int32_t last_column, int32_t rows, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes, int32_t sample_shift);
// Takes the bounded sampler for the spans that leave the source.
void ScanPolygonClipped(LineSampler* unbounded, LineSampler* bounded, const void* source, void* destination,
                        SourceSize size, PolygonEdge first, PolygonEdge second, int32_t last_column, int32_t rows,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t sample_shift);

struct FillArea {
  int32_t top = 0;
  int32_t left = 0;
  int32_t bottom = 0;  // not looked at
  int32_t last_column = 0;
};

// `destination` is the area's first sample; the edges begin at `first_row`. For uint8_t, uint16_t and float.
template <class Sample>
void FillPolygon(double x1, double x1_step, double x2, double x2_step, Sample* destination, const FillArea& area,
                 Sample value, int32_t rows, ptrdiff_t row_bytes, int32_t first_row);

}  // namespace ResampleSuite
