// What the kernels of the filters work on. They trust their caller: a kernel that looks at neighbours reads its source
// beyond the area without asking where the picture ends. The templates serve the depths that their comments name: 8
// bits (uint8_t), 16 bits (uint16_t, up to 32768) and float.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <vector>

#include "foundation/rounding.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_math.h"

namespace FilterSuite {

template <class Sample>
PlaneRows<Sample> Moved(PlaneRows<Sample> plane, ptrdiff_t rows, ptrdiff_t columns) {
  return {plane.Row(rows) + columns, plane.row_bytes};
}

template <class Sample>
PlaneRows<const Sample> ReadOnly(PlaneRows<Sample> plane) {
  return {plane.base, plane.row_bytes};
}

// The distance from row to row in samples.
template <class Sample>
ptrdiff_t StrideOf(PlaneRows<Sample> plane) {
  return plane.row_bytes / ptrdiff_t{sizeof(Sample)};
}

// Both planes begin at the area's first pixel. They must not overlap, unless the kernel looks at no neighbours.
template <class Sample>
struct KernelArea {
  PlaneRows<const Sample> source;
  PlaneRows<Sample> destination;
  int32_t rows;
  int32_t columns;

  bool IsEmpty() const { return rows < 1 || columns < 1; }
};

// The same planes over an area that is larger on every side.
template <class Sample>
KernelArea<Sample> Grown(KernelArea<Sample> area, int32_t by) {
  return {Moved(area.source, -by, -by), Moved(area.destination, -by, -by), area.rows + 2 * by, area.columns + 2 * by};
}

// Zeroed memory for an intermediate result, with a border around it.
template <class Sample>
class ScratchPlane {
 public:
  ScratchPlane(int32_t rows, int32_t columns, int32_t border = 0)
      : stride_(std::max(columns, 0) + 2 * ptrdiff_t{border}),
        origin_(border * stride_ + border),
        samples_(size_t(stride_) * (size_t(std::max(rows, 0)) + 2 * size_t(border))) {}

  // Both begin at the first pixel inside the border.
  PlaneRows<Sample> Rows() { return {samples_.data() + origin_, stride_ * ptrdiff_t{sizeof(Sample)}}; }
  PlaneRows<const Sample> Source() { return ReadOnly(Rows()); }

 private:
  ptrdiff_t stride_;
  ptrdiff_t origin_;
  std::vector<Sample> samples_;
};

template <class Sample, class Work>
void MapSamples(KernelArea<Sample> area, const Work& work) {
  ForSamples(
      area.rows, area.columns, [work](Sample from, Sample& to) { to = Sample(work(from)); }, area.source,
      area.destination);
}

template <class Sample>
void CopyArea(KernelArea<Sample> area) {
  MapSamples(area, [](Sample sample) { return sample; });
}

// A pixel and those around it, by the points of the compass.
template <class Value>
struct Neighbours {
  Value nw, n, ne, w, c, e, sw, s, se;

  template <class Sample>
  static Neighbours At(const Sample* centre, ptrdiff_t stride) {
    const Sample* above = centre - stride;
    const Sample* below = centre + stride;
    return {above[-1], above[0], above[1], centre[-1], centre[0], centre[1], below[-1], below[0], below[1]};
  }

  Value Cross() const { return n + s + w + e; }
  Value Corners() const { return nw + ne + sw + se; }
  Value Sum() const { return c + Cross() + Corners(); }
};
using Patch = Neighbours<int32_t>;

// Writes `work(patch)` for each pixel.
template <class Sample, class Work>
void MapPatches(KernelArea<Sample> area, const Work work) {
  const ptrdiff_t stride = StrideOf(area.source);
  for (int32_t y = 0; y < area.rows; ++y) {
    const Sample* __restrict from = area.source.Row(y);
    Sample* __restrict to = area.destination.Row(y);
    for (ptrdiff_t x = 0; x < area.columns; ++x) to[x] = Sample(work(Patch::At(from + x, stride)));
  }
}

// Moves a square window along the first row of `source`, for a histogram that is empty before and after.
// `count(level, change)` adds to it, modulo 2^32; `use(column)` is called when it holds that column's window.
template <class Sample, class Count, class Use>
void SlideWindow(PlaneRows<const Sample> source, int32_t columns, int32_t radius, const Count& count, const Use& use) {
  const auto count_column = [&](ptrdiff_t x, uint32_t change) {
    for (int32_t y = -radius; y <= radius; ++y) count(std::min(source.Row(y)[x], kFullScale<Sample>), change);
  };
  for (ptrdiff_t x = -radius; x < radius; ++x) count_column(x, 1);
  for (int32_t x = 0; x < columns; ++x) {
    count_column(x + radius, 1);
    use(x);
    count_column(x - radius, uint32_t(-1));
  }
  for (ptrdiff_t x = columns - radius; x < columns + radius; ++x) count_column(x, uint32_t(-1));
}

// Limits a value to the range of an integer depth.
template <class Sample, class Value>
constexpr Sample ClampSample(Value value) {
  return Sample(std::clamp<Value>(value, 0, kFullScale<Sample>));
}

// Rounded down; exact below 2^52.
inline int64_t IntegerSquareRoot(int64_t x) { return int64_t(std::sqrt(double(x))); }

// Rounds towards zero, as far as the type goes; what is no number is 0.
template <class Whole>
Whole TruncateTo(double x) {
  return RoundTo<Whole>(std::trunc(x));
}

}  // namespace FilterSuite
