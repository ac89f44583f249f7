/*
 * Classifies selection masks and edits the marker planes and bit rows used to grow and outline
 * them. The marking loops turn fillable markers into seeds, from which the region fill in
 * selection_fill.cpp then starts, and some report whether they changed anything, so a caller can
 * repeat until nothing does. Subtraction and outlining work on 8-bit masks alone. No state
 * outlives a call; the results are in the caller's planes.
 */
#include <algorithm>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/selection/selection_suite.h"
#include "imaging/suites/selection/selection_walks.h"

namespace SelectionSuite {
namespace {

template <class Sample>
PlaneClass Classify(const Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  using Depth = SampleDepth<Sample>;
  // The exact tests come first, so the two later classes mean that the plane is neither all zero
  // nor all full.
  if (MemorySuite::RectEquals(plane, rows, columns, row_bytes, 0)) return PlaneClass::kEmpty;
  if (MemorySuite::RectEquals(plane, rows, columns, row_bytes, Depth::kFull)) return PlaneClass::kFull;
  int64_t selected = 0;
  for (int64_t row = 0; row < rows; ++row) {
    const Sample* samples = PlaneRows{plane, row_bytes}.Row(row);
    selected += std::count_if(samples, samples + columns, [](Sample s) { return s >= Depth::kHalf; });
    // Stops at the first row that shows both kinds. With 3 columns, 3 selected after one row goes
    // on, but 4 after two rows is neither 0 nor 6. The 64-bit row keeps the product from
    // overflowing.
    if (selected != 0 && selected != (row + 1) * columns) return PlaneClass::kMixed;
  }
  return selected == 0 ? PlaneClass::kBelowHalf : PlaneClass::kSelected;
}

// Adds half to each sample the walk visits, so what it held before stays readable as the amount
// above half. The walk passes samples by reference and thus changes the plane it reads.
template <class Sample, Direction kDirection>
void GrowMarks(Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  ForBorderSamples<kDirection>(PlaneRows{plane, row_bytes}, rows, columns,
                               [](Sample& sample) { sample += SampleDepth<Sample>::kHalf; });
}

// Tells whether the marker changed. Full samples and existing seeds are left alone, so marking
// twice does no harm.
template <class Sample>
bool Seed(Sample& marker) {
  if (marker != kFillableMarker<Sample>) return false;
  marker = kSeedMarker<Sample>;
  return true;
}

template <class Sample>
bool MarkNeighboursAbove(const Sample* source, Sample* markers, int32_t rows, int32_t columns,
                         ptrdiff_t source_row_bytes, ptrdiff_t marker_row_bytes, uint8_t threshold) {
  const PlaneRows marks{markers, marker_row_bytes};
  const auto seed = [&](ptrdiff_t row, ptrdiff_t i) {
    return row >= 0 && row < rows && i >= 0 && i < columns && Seed(marks.Row(row)[i]);
  };
  bool changed = false;
  ForPixels(std::array{source}, rows, columns, source_row_bytes, [&](auto pixel, ptrdiff_t row, ptrdiff_t i) {
    // The threshold is given in 8 bits and raised to the sample's depth; a sample equal to it
    // doesn't count.
    if (pixel[0] <= SampleDepth<Sample>::From8(threshold)) return;
    // The chain stops at its first success, so each source sample makes at most one seed: itself,
    // right, left, below, then above. `|=` still evaluates the chain for every sample, where `||`
    // would stop seeding after the first change.
    changed |= seed(row, i) || seed(row, i + 1) || seed(row, i - 1) || seed(row + 1, i) || seed(row - 1, i);
  });
  return changed;
}

// `step` counts samples, so a line can also run down a column.
template <class Sample>
void MarkLineFromBits(Sample* markers, const uint8_t* bits, int32_t count, ptrdiff_t step) {
  for (ptrdiff_t i = 0; i < count; ++i) {
    if (GetBit(bits, i)) Seed(markers[i * step]);
  }
}

template <class Sample>
bool SetBitsWhereFull(const Sample* source, const uint8_t* known, uint8_t* bits, int32_t count, ptrdiff_t step) {
  // Neighbours beyond either end count as unknown, which also keeps the bit reads inside the line.
  const auto is_known = [&](ptrdiff_t i) { return i >= 0 && i < count && GetBit(known, i); };
  bool changed = false;
  for (ptrdiff_t i = 0; i < count; ++i) {
    if (source[i * step] != SampleDepth<Sample>::kFull || GetBit(bits, i)) continue;
    // A known bit holds back its neighbours too: with bit 4 known, none of 3, 4 and 5 is set here.
    if (is_known(i - 1) || is_known(i) || is_known(i + 1)) continue;
    PutBit(bits, i, true);
    changed = true;
  }
  return changed;
}

}  // namespace

ClassifyLoop<uint8_t>& ClassifyPlane8 = Classify<uint8_t>;
ClassifyLoop<uint16_t>& ClassifyPlane16 = Classify<uint16_t>;
ClassifyLoop<float>& ClassifyPlaneF = Classify<float>;
GrowLoop<uint8_t>& GrowMarksVertical8 = GrowMarks<uint8_t, Direction::kVertical>;
GrowLoop<uint8_t>& GrowMarksHorizontal8 = GrowMarks<uint8_t, Direction::kHorizontal>;
GrowLoop<uint16_t>& GrowMarksVertical16 = GrowMarks<uint16_t, Direction::kVertical>;
GrowLoop<uint16_t>& GrowMarksHorizontal16 = GrowMarks<uint16_t, Direction::kHorizontal>;
MarkNeighboursLoop<uint8_t>& MarkNeighboursAbove8 = MarkNeighboursAbove<uint8_t>;
MarkNeighboursLoop<uint16_t>& MarkNeighboursAbove16 = MarkNeighboursAbove<uint16_t>;
MarkLineLoop<uint8_t>& MarkLineFromBits8 = MarkLineFromBits<uint8_t>;
MarkLineLoop<uint16_t>& MarkLineFromBits16 = MarkLineFromBits<uint16_t>;
SetBitsLoop<uint8_t>& SetBitsWhereFull8 = SetBitsWhereFull<uint8_t>;
SetBitsLoop<uint16_t>& SetBitsWhereFull16 = SetBitsWhereFull<uint16_t>;

void SubtractClamped8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool invert) {
  const uint8_t flip = invert ? 255 : 0;
  // Takes off no more than is there, so 50 less 80 gives 0. Inverted, a source of 200 takes off
  // 55, and 100 becomes 45.
  const auto subtract = [flip](uint8_t s, uint8_t& d) { d -= std::min<uint8_t>(d, s ^ flip); };
  ForSamples(rows, columns, subtract, PlaneRows{source, source_row_bytes},
             PlaneRows{destination, destination_row_bytes});
}

void OutlineToBits8(const uint8_t* source, uint8_t* bits, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                    ptrdiff_t bit_row_bytes, bool any_nonzero) {
  const uint8_t least = any_nonzero ? 1 : SampleDepth<uint8_t>::kHalf;
  // The loop only sets bits, so the rows are cleared first, up to whole bytes: 9 columns take 2.
  MemorySuite::FillRect(bits, rows, static_cast<int32_t>((int64_t{columns} + 7) / 8), bit_row_bytes, 0);
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) {
      const uint8_t* at = source + row * source_row_bytes + i;
      // A selected sample is on the outline when one of its four neighbours is not selected. The
      // source therefore needs a readable border of one sample on all sides.
      if (*at >= least && std::min({at[-1], at[1], at[-source_row_bytes], at[source_row_bytes]}) < least) {
        PutBit(bits + row * bit_row_bytes, i, true);
      }
    }
  }
}

}  // namespace SelectionSuite
