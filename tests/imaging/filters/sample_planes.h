/*
 * Supplies repeatable data for filter tests. A level function maps plane coordinates to an 8-bit
 * value; MakePlane turns one into a counted plane, Bench into plain bordered memory on which a
 * kernel runs, and LevelsOf and Results flatten the outcome for comparison.
 */
#pragma once

#include <algorithm>
#include <vector>

#include "imaging/filters/planes/kernel_runner.h"

// Levels without any order, the same in every run.
inline uint8_t Speckle(int32_t y, int32_t x) {
  // The product wraps modulo 2^32 and the xor mixes the low five bits of x * y into its top; the
  // high byte is returned.
  return uint8_t(((uint32_t(y) * 7919 + uint32_t(x)) * 2654435761u ^ uint32_t(x * y) << 27) >> 24);
}

template <class Level>
CountedBlockRef MakePlane(const VRect& bounds, const Level& level) {
  const PlanePiece piece(bounds);
  // level gets plane coordinates, so a plane that starts at row 5 asks for row 5 first, not 0.
  for (int32_t y = 0; y < bounds.Height(); ++y) {
    for (int32_t x = 0; x < bounds.Width(); ++x)
      piece.Rows().Row(y)[x] = uint8_t(level(bounds.top + y, bounds.left + x));
  }
  CountedBlockRef plane = MakeZeroPlane(bounds);
  piece.WriteTo(*plane);
  return plane;
}

inline std::vector<uint8_t> LevelsOf(const CountedBlockRef& plane) {
  const PlanePiece piece(plane, GetPlaneBounds(*plane));
  return {piece.GetPixels(), piece.GetPixels() + piece.GetRect().Area()};
}

// An area in plain memory with a border, and room for a kernel's result. Levels come in 8 bits.
template <class Sample>
struct Bench {
  template <class Level>
  Bench(int32_t rows, int32_t columns, int32_t border, const Level& level)
      : input(rows, columns, border), output(rows, columns), area{input.Source(), output.Rows(), rows, columns} {
    // The border is filled through the same function, which must therefore accept negative
    // coordinates.
    for (int32_t y = -border; y < rows + border; ++y) {
      for (int32_t x = -border; x < columns + border; ++x)
        input.Rows().Row(y)[x] = ConvertSample<Sample>(uint8_t(level(y, x)));
    }
  }

  Sample In(int32_t y, int32_t x) const { return area.source.Row(y)[x]; }
  Sample& Out(int32_t y, int32_t x) const { return area.destination.Row(y)[x]; }
  std::vector<Sample> Results() const { return {&Out(0, 0), &Out(0, 0) + area.rows * area.columns}; }

  // area is built from both planes, so they must be declared, and hence constructed, before it.
  FilterSuite::ScratchPlane<Sample> input, output;
  FilterSuite::KernelArea<Sample> area;
};

inline auto Flat(int level) {
  return [level](int32_t, int32_t) { return level; };
}

inline uint8_t WhiteDot(int32_t y, int32_t x) { return y == 0 && x == 0 ? 255 : 0; }

// A run of samples as a plane of one row.
template <class Sample>
PlaneRows<Sample> AsRow(Sample* samples) {
  return {samples, 0};
}
