#pragma once

#include <cstdint>
#include <vector>

#include "imaging/geometry/perspective_map.h"
#include "imaging/geometry/resample_kernel.h"
#include "imaging/geometry/vrect.h"

// One axis of a scaling: whole samples from `low` to `high` on both sides, and an interval of the source with the one
// that it comes to, which need not be whole.
struct ResizeAxis {
  int32_t source_low = 0;
  int32_t source_high = 0;
  int32_t target_low = 0;
  int32_t target_high = 0;
  Interval mapped;
  Interval source{double(source_low), double(source_high)};
  Perspective perspective{};

  int32_t GetSourceCount() const { return source_high - source_low; }
  int32_t GetTargetCount() const { return target_high - target_low; }
};

// Where a walk over a table stands, for procedures that step by themselves.
struct ResizeStepper {
  enum class Mode { kLinear = 1, kPerspective };

  Mode mode = Mode::kLinear;
  int32_t index = 0;
  int32_t input_count = 0;
  int32_t output_count = 0;
  int32_t end_factors[2] = {};  // of a perspective, in 2.30
};

// How each sample of the scaled axis is made. A strong reduction first takes the means of boxes of samples; a kernel
// then looks between the samples that are left.
struct ResizeTable {
  struct Span {
    int32_t low;
    int32_t high;
  };

  ResizeAxis axis;
  int32_t first_box_edge = 0;      // samples before the first box
  std::vector<int32_t> boxes;      // samples in each box; empty when there is no such step
  std::vector<int32_t> positions;  // for each new sample the one, or the box, at or before its place
  std::vector<uint8_t> phases;     // how far behind, in 128ths; empty when the samples are taken as they are
  ResampleKernel kernel;

  bool IsNearest() const { return boxes.empty() && phases.empty(); }
  int32_t PositionAt(int32_t target) const { return positions.at(size_t(target - axis.target_low)); }
  int32_t BoxCountAt(int32_t box) const { return boxes.at(size_t(box)); }

  // These convert between the coordinates of both sides, for a table without boxes.
  Span GetSourceSpan(Span target) const;
  Span GetDestSpan(Span source) const;

  ResizeStepper GetStepper(int32_t target) const;
  ResizeStepper GetBoxStepper(int32_t box) const;
};

ResizeTable MakeResizeTable(const ResizeAxis& axis, Interpolation interpolation);

// The table is in the perspective of the weights at the axis's ends, unless they are nearly equal.
ResizeTable MakeAxisResizeTable(double weight0, double weight1, ResizeAxis axis, Interpolation interpolation);

constexpr bool IsReductionBelowTwoThirds(VPoint size, VPoint source_size) {
  return 3 * int64_t{size.v} < 2 * int64_t{source_size.v} || 3 * int64_t{size.h} < 2 * int64_t{source_size.h};
}

std::vector<int32_t> MakeEvenBoxes(int32_t samples, int32_t boxes);
