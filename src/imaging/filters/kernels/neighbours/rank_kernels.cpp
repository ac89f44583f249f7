/*
 * Minimum, maximum and median filters over small windows. A square minimum or maximum works in a
 * scratch copy, first down the columns and then along the rows, while a cross takes two
 * comparisons of three planes. Repeated passes need one pixel less of border each time, so the
 * source must be readable around the area as far as the radius. The 16-bit median slides a
 * histogram along each row, and the 3 x 3 one sorts columns.
 */
#include "imaging/filters/kernels/neighbours/rank_kernels.h"

#include <functional>

#include "imaging/effects/window_extreme.h"
#include "imaging/effects/window_median.h"

namespace FilterSuite {
namespace {

// The source is copied with its border before anything is written, so the destination may overlap
// it. Radius 0 gives a window of one pixel, and so a plain copy.
template <class Sample>
void MinMaxOverSquare(KernelArea<Sample> area, int32_t radius, bool takes_maximum) {
  const ptrdiff_t window = 2 * ptrdiff_t{radius} + 1, width = area.columns + window - 1;
  std::vector<Sample> samples(size_t(width * (area.rows + window - 1)));
  const PlaneRows<Sample> copy{samples.data(), width * ptrdiff_t{sizeof(Sample)}};
  CopyArea<Sample>({Moved(area.source, -radius, -radius), copy, int32_t(area.rows + window - 1), int32_t(width)});
  const auto take = [&](auto is_before) {
    TakeWindowExtreme(std::span(samples), width, window, is_before);
    // The samples are one long run here, so windows near the end of a row reach into the next.
    // They begin in the last window - 1 columns, which aren't copied out: with 4 columns and
    // radius 1 the width is 6, and the windows from 0 to 3 end at 5 or before.
    TakeWindowExtreme(std::span(samples).first(size_t(width * area.rows)), 1, window, is_before);
  };
  takes_maximum ? take(std::less()) : take(std::greater());
  CopyArea<Sample>({ReadOnly(copy), area.destination, area.rows, area.columns});
}

void TakeMedian(KernelArea<uint8_t> area, int32_t radius) {
  TakeWindowMedian(area.source, area.destination, area.rows, area.columns, radius);
}

// Too many levels for a histogram in each column: one for the window, in groups of 128 levels.
void TakeMedian(KernelArea<uint16_t> area, int32_t radius) {
  // The counts aren't cleared between rows, so each slide has to take out again all that it put
  // in.
  std::vector<uint32_t> levels(kFull16 + 1), groups(kFull16 / 128 + 1);
  const int32_t window = 2 * radius + 1;
  for (int32_t y = 0; y < area.rows; ++y) {
    SlideWindow(
        Moved(area.source, y, 0), area.columns, radius,
        [&](uint16_t level, uint32_t change) {
          levels[level] += change;
          groups[level >> 7] += change;
        },
        [&](int32_t x) {
          // Counted from 0: radius 1 gives 9 / 2 = 4, the fifth of nine. The first search finds
          // the group, the second the level in it, from the group's first level on; level 1000 is
          // in group 7, which starts at 896.
          auto rank = uint32_t(int64_t{window} * window / 2);
          const int32_t first = FindRank(groups.data(), rank) * 128;
          area.destination.Row(y)[x] = uint16_t(first + FindRank(&levels[size_t(first)], rank));
        });
  }
}

struct SortedThree {
  uint8_t least, middle, greatest;

  SortedThree(uint8_t a, uint8_t b, uint8_t c)
      : least(std::min(std::min(a, b), c)),
        middle(std::max(std::min(a, b), std::min(std::max(a, b), c))),
        greatest(std::max(std::max(a, b), c)) {}
};

}  // namespace

template <class Sample>
void MinMaxOfThree(PlaneRows<const Sample> first, PlaneRows<const Sample> second, PlaneRows<const Sample> third,
                   PlaneRows<Sample> destination, int32_t rows, int32_t columns, const FilterContext& context) {
  ForSamples(
      rows, columns,
      [takes_maximum = context.takes_maximum](Sample a, Sample b, Sample c, Sample& result) {
        result = takes_maximum ? std::max(std::max(a, b), c) : std::min(std::min(a, b), c);
      },
      first, second, third, destination);
}

template <class Sample>
void MinMax3x3Pass(KernelArea<Sample> area, bool is_square, const FilterContext& context) {
  if (area.IsEmpty()) return;
  if (is_square) return MinMaxOverSquare(area, 1, context.takes_maximum);
  const auto& [source, destination, rows, columns] = area;
  MinMaxOfThree(Moved(source, 0, -1), source, Moved(source, 0, 1), destination, rows, columns, context);
  // The destination holds the result along the row by now, and only the pixels above and below are
  // missing. They come from the source, so the two planes must not overlap.
  MinMaxOfThree(Moved(source, -1, 0), ReadOnly(destination), Moved(source, 1, 0), destination, rows, columns, context);
}

// The order of the passes makes no difference, so all square ones are done at once, and last.
template <class Sample>
void RepeatedMinMaxKernel(KernelArea<Sample> area, const FilterContext& context) {
  if (area.IsEmpty()) return;
  // With alternating shapes, radius 3 makes one cross and two squares for the maximum, two crosses
  // and one square for the minimum.
  int32_t reach = std::max(context.radius, 0);
  // The maximum begins with a square, the minimum with a cross.
  const int32_t crosses = context.alternates_shapes ? (reach + !context.takes_maximum) / 2 : 0;
  ScratchPlane<Sample> previous(0, 0);
  for (int32_t pass = 0; pass < crosses; ++pass) {
    --reach;
    ScratchPlane<Sample> next(area.rows, area.columns, reach);
    // The result has to cover the border that the remaining passes will read, hence the area grown
    // by what is left of the reach.
    MinMax3x3Pass(Grown<Sample>({area.source, next.Rows(), area.rows, area.columns}, reach), false, context);
    // Keeps the plane alive while area.source points into it.
    previous = std::move(next);
    area.source = previous.Source();
  }
  MinMaxOverSquare(area, reach, context.takes_maximum);
}

template <class Sample>
void MedianKernel(KernelArea<Sample> area, const FilterContext& context) {
  if (!area.IsEmpty()) TakeMedian(area, std::max(context.radius, 0));
}

// Of three sorted columns, the median is the middle one of: the greatest of the least pixels, the middle of the middle
// ones, and the least of the greatest.
void Median3x3Kernel(KernelArea<uint8_t> area) {
  // Columns 1 2 9, 3 4 5 and 6 7 8 give 6, 4 and 5, whose middle, 5, is the median of all nine.
  MapPatches(area, [](const Patch& p) {
    const SortedThree left(uint8_t(p.nw), uint8_t(p.w), uint8_t(p.sw));
    const SortedThree centre(uint8_t(p.n), uint8_t(p.c), uint8_t(p.s));
    const SortedThree right(uint8_t(p.ne), uint8_t(p.e), uint8_t(p.se));
    return SortedThree(SortedThree(left.least, centre.least, right.least).greatest,
                       SortedThree(left.middle, centre.middle, right.middle).middle,
                       SortedThree(left.greatest, centre.greatest, right.greatest).least)
        .middle;
  });
}

uint32_t SortThreeColumn(const uint8_t* centre, ptrdiff_t row_bytes) {
  const SortedThree sorted(centre[-row_bytes], centre[0], centre[row_bytes]);
  return uint32_t(sorted.least << 16 | sorted.middle << 8 | sorted.greatest);
}

INSTANTIATE_FOR_INTEGERS(MinMaxOfThree);
INSTANTIATE_FOR_INTEGERS(MinMax3x3Pass);
INSTANTIATE_FOR_INTEGERS(RepeatedMinMaxKernel);
INSTANTIATE_FOR_INTEGERS(MedianKernel);

}  // namespace FilterSuite
