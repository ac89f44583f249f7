// Brushes made from pictures, which are painted scaled and turned. Each is kept as a pyramid of ever smaller levels,
// so that a dab reads the level nearest its own size. The first plane is the coverage; any others are colours.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace PaintSuite {

// The samples follow this record in the same memory, so it can't be moved.
struct PaintPyramid {
  struct Level {
    uint8_t* samples = nullptr;  // of the first plane, inside a frame of zeros one sample wide
    ptrdiff_t row_bytes = 0;
    int32_t height = 0;
    int32_t width = 0;
  };

  int32_t version = 2;
  int32_t depth = 8;
  ptrdiff_t size = 0;  // of all samples, in bytes
  ptrdiff_t plane_size = 0;
  int32_t planes = 0;  // colours are multiplied by the coverage
  int32_t level_count = 0;
  std::array<Level, 15> levels;
};

// The bytes of a record with its samples, and those needed while it is built.
size_t PaintPyramidSize(size_t& scratch_size, int32_t width, int32_t height, int32_t depth, int32_t planes);

// Reads the picture from the start of the tip store, its planes `plane_offset` bytes apart. The record's memory is
// aligned as the heap's is.
const PaintPyramid* PaintBuildPyramid(void* record, void* scratch, ptrdiff_t source_row_bytes, ptrdiff_t plane_offset,
                                      int32_t height, int32_t width, int32_t depth, int32_t planes);

// Gives a record the number by which the samplers find it, for the whole process. A number without one paints nothing.
void PaintSetPyramid(const PaintPyramid* record, int32_t index);

// A way through a pyramid. Positions and steps count samples of level 0, with 16 bits of fraction.
struct PyramidWalk {
  int32_t index = 0;
  int32_t level = 0;
  int32_t scale = 0;  // trilinear samplers go over to the next level as this falls from 65536 >> level to half of that
  int32_t x = 0;
  int32_t dx = 0;
  int32_t y = 0;
  int32_t dy = 0;
};

// Writes the coverage, and where there is some the colours, to planes that lie `plane_step` bytes apart.
template <class Sample>
using SpanSampler = void(Sample* destination, const PyramidWalk& walk, int32_t count, int32_t planes,
                         ptrdiff_t plane_step);
extern SpanSampler<uint8_t>&PaintSampleSpanTrilinear8, &PaintSampleSpanBilinear8;
extern SpanSampler<uint16_t>&PaintSampleSpanTrilinear16, &PaintSampleSpanBilinear16;

// The same upright: x steps with the columns and y with the rows.
template <class Sample>
using BlockSampler = void(Sample* destination, const PyramidWalk& walk, int32_t columns, int32_t rows,
                          ptrdiff_t row_bytes, int32_t planes, ptrdiff_t plane_step);
extern BlockSampler<uint8_t>&PaintSampleBlockTrilinear8, &PaintSampleBlockBilinear8;
extern BlockSampler<uint16_t>&PaintSampleBlockTrilinear16, &PaintSampleBlockBilinear16;

// Copies level 0 from the whole position (x, y) on, at the record's depth. All around it is 0.
void PaintPlacePyramid(void* destination, int32_t index, int32_t columns, int32_t rows, int32_t x, int32_t y,
                       ptrdiff_t row_bytes, int32_t planes, ptrdiff_t plane_step);

// Unites the coverage with that of the destination.
using SpanAccumulator = void(void* destination, const PyramidWalk& walk, int32_t count);
extern SpanAccumulator &PaintAccumulateSpanTrilinear8, &PaintAccumulateSpanBilinear8, &PaintAccumulateSpanTrilinear16,
    &PaintAccumulateSpanBilinear16;

// Where an edge crosses a row of the destination, and the place (u, v) of the brush that lies there.
struct QuadEdge {
  double x = 0;
  double u = 0;
  double v = 0;
};

// Paints each row between two edges, which then move by their steps. Of `walk` the index, level and scale count.
void PaintScanQuad(QuadEdge left, QuadEdge right, const QuadEdge& left_step, const QuadEdge& right_step,
                   void* destination, SpanAccumulator& accumulate, int32_t rows, int32_t width, PyramidWalk walk,
                   ptrdiff_t row_bytes, int32_t sample_bytes);

// Roughens a soft edge by noise that depends on the position; `y` and `x` are those of the plane's first sample.
template <class Sample>
using TextureLoop = void(Sample* plane, int32_t y, int32_t x, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                         uint32_t seed, uint8_t amount);
extern TextureLoop<uint8_t>& PaintTexture8;
extern TextureLoop<uint16_t>& PaintTexture16;

}  // namespace PaintSuite
