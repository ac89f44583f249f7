/*
 * Copies planes at another size without averaging: each destination pixel depends on one source
 * pixel. ForPicks goes through the destination row by row and hands each procedure a source row
 * and column, which two AxisWalk counters find with integers alone. The procedures differ in how
 * they read and write there. The interleaving ones run ScaleCopy once per plane, each time over
 * one byte lane of the pixels.
 */
#include "imaging/suites/memory/memory_scale.h"

#include <algorithm>
#include <initializer_list>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/sample_math.h"

namespace MemorySuite {
namespace {

// After n steps `position` is n * whole + (phase + n * numerator) / denominator, rounded down, as
// long as phase and numerator are at least 0 and below the denominator. With whole 1, numerator 1,
// denominator 2 and phase 0 the positions are 0, 1, 3, 4, 6.
struct AxisWalk {
  AxisStep step;
  ptrdiff_t position = 0;
  int64_t error = int64_t{step.denominator} - step.phase - 1;

  void Advance() {
    position += step.whole;
    error -= step.numerator;
    if (error >= 0) return;
    error += step.denominator;
    ++position;
  }
};

// Calls `pick(row, column, source row, source column)` for each pixel of the destination.
template <class Pick>
void ForPicks(int32_t rows, int32_t columns, const ScaleStep& step, const Pick& pick) {
  AxisWalk down{step.row};
  for (ptrdiff_t row = 0; row < rows; ++row, down.Advance()) {
    // Starts afresh in each row, so all rows pick the same source columns.
    AxisWalk across{step.column};
    for (ptrdiff_t i = 0; i < columns; ++i, across.Advance()) pick(row, i, down.position, across.position);
  }
}

// The column step counts bits here, and 0 repeats one bit along the row.
bool IsBlack(const BytePlane& bits, ptrdiff_t row, ptrdiff_t column) {
  return GetBit(&bits.At(row, 0), bits.bit_offset + column * bits.column_bytes);
}

void ScaleIntoPixels(std::initializer_list<BytePlane> planes, VPlaneDesc<uint8_t> lane, const ScaleStep& step) {
  if (lane.IsEmpty()) return;
  // `lane` is a copy, so its step and base can change: the first plane writes bytes 0, 4, 8 of a
  // row, the second 1, 5, 9.
  lane.column_bytes = 4;
  for (const BytePlane& plane : planes) {
    ScaleCopy(plane, lane, step);
    ++lane.base;
  }
}

}  // namespace

template <class Source, class Destination>
void ScaleCopy(const VPlaneDesc<const Source>& source, const VPlaneDesc<Destination>& destination,
               const ScaleStep& step) {
  ForPicks(destination.rows, destination.columns, step, [=](ptrdiff_t row, ptrdiff_t column, ptrdiff_t v, ptrdiff_t h) {
    destination.At(row, column) = ConvertSample<Destination>(source.At(v, h));
  });
}

#define INSTANTIATE(Source, Destination) INSTANTIATE_PROCEDURE(ScaleCopy<Source, Destination>)
INSTANTIATE(uint8_t, uint8_t);
INSTANTIATE(uint16_t, uint16_t);
INSTANTIATE(uint32_t, uint32_t);
INSTANTIATE(uint64_t, uint64_t);
INSTANTIATE(float, float);
INSTANTIATE(uint16_t, uint8_t);
INSTANTIATE(float, uint8_t);
INSTANTIATE(float, uint16_t);
#undef INSTANTIATE

void ScaleInterleave3(const BytePlane& a, const BytePlane& b, const BytePlane& c, const VPlaneDesc<uint8_t>& pixels,
                      const ScaleStep& step) {
  constexpr uint8_t kZero = 0;
  // A column step of 0 makes the picks along a row read the same zero byte, which has to live only
  // until the call returns.
  ScaleIntoPixels({{.base = &kZero, .column_bytes = 0}, a, b, c}, pixels, step);
}

void ScaleInterleave4(const BytePlane& a, const BytePlane& b, const BytePlane& c, const BytePlane& d,
                      const VPlaneDesc<uint8_t>& pixels, const ScaleStep& step) {
  ScaleIntoPixels({a, b, c, d}, pixels, step);
}

void ScaleCopyBits(const BytePlane& bits, const VPlaneDesc<uint8_t>& destination_bits, const ScaleStep& step) {
  const VPlaneDesc<uint8_t> to = destination_bits;
  ForPicks(to.rows, to.columns, step, [=](ptrdiff_t row, ptrdiff_t column, ptrdiff_t v, ptrdiff_t h) {
    PutBit(&to.At(row, 0), to.bit_offset + column, IsBlack(bits, v, h));
  });
}

void ScaleBitsTo8(const BytePlane& bits, const VPlaneDesc<uint8_t>& destination, const ScaleStep& step) {
  ForPicks(destination.rows, destination.columns, step, [=](ptrdiff_t row, ptrdiff_t column, ptrdiff_t v, ptrdiff_t h) {
    destination.At(row, column) = IsBlack(bits, v, h) ? 0 : kFull8;
  });
}

void ScaleBitsTo4x16(const BytePlane& bits, uint16_t* pixels, int32_t rows, int32_t columns, const ScaleStep& step) {
  // `pixels` is captured by reference and moves on by four values per pick, which relies on
  // ForPicks going through the rows in order.
  ForPicks(rows, columns, step, [&](ptrdiff_t, ptrdiff_t, ptrdiff_t v, ptrdiff_t h) {
    *pixels++ = 0;
    pixels = std::fill_n(pixels, 3, uint16_t(IsBlack(bits, v, h) ? 0 : kFull16));
  });
}

void ScaleClearOutOfRange(const BytePlane& source, const VPlaneDesc<uint8_t>& bits, const ScaleStep& step, uint8_t low,
                          uint8_t high) {
  ForPicks(bits.rows, bits.columns, step, [=](ptrdiff_t row, ptrdiff_t column, ptrdiff_t v, ptrdiff_t h) {
    const uint8_t sample = (&source.At(v, 0))[h];
    // Both limits belong to the range. Bits in range keep their value, so calls with several
    // sources leave a bit set only if it was set before and all its samples are in range.
    if (sample < low || sample > high) PutBit(&bits.At(row, 0), bits.bit_offset + column, false);
  });
}

}  // namespace MemorySuite
