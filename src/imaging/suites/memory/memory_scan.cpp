/*
 * Answers questions about rectangles of samples without changing them: whether they are uniform or
 * equal, what they sum to, and where the samples of interest lie. The tests for one value rest on
 * AnyDiffers, which RectEquals runs over each row; UniformValue builds on RectEquals, and
 * FindBoundsRect tests whole rows first and then searches for columns from both ends. The sums
 * collect in local totals. No state is kept between calls.
 */
#include <algorithm>
#include <cstring>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace MemorySuite {
namespace {

// Samples are tested in blocks of this size without a way out, which the compiler vectorises.
constexpr ptrdiff_t kBlock = 256;

// Differences within a block are gathered with OR and looked at once after it, so 600 samples take
// at most three tests, after 256, 512 and 600. A count of 0 or less gives false.
template <class Sample>
bool AnyDiffers(const Sample* samples, ptrdiff_t count, Sample value) {
  for (ptrdiff_t start = 0; start < count; start += kBlock) {
    const ptrdiff_t end = std::min(count, start + kBlock);
    uint8_t differs = 0;
    for (ptrdiff_t i = start; i < end; ++i) differs |= static_cast<uint8_t>(samples[i] != value);
    if (differs != 0) return true;
  }
  return false;
}

// Passes over uniform blocks, then searches sample by sample from the block that stopped it. The
// answer is `count` when nothing differs.
template <class Sample>
ptrdiff_t FirstDifference(const Sample* samples, ptrdiff_t count, Sample value) {
  ptrdiff_t start = 0;
  while (start + kBlock < count && !AnyDiffers(samples + start, kBlock, value)) start += kBlock;
  return std::find_if(samples + start, samples + count, [value](Sample s) { return s != value; }) - samples;
}

// One past the last sample that differs; `start` when there is none from there on.
template <class Sample>
ptrdiff_t EndOfDifference(const Sample* samples, ptrdiff_t start, ptrdiff_t count, Sample value) {
  while (start + kBlock < count && !AnyDiffers(samples + count - kBlock, kBlock, value)) count -= kBlock;
  while (count > start && samples[count - 1] == value) --count;
  return std::max(start, count);
}

}  // namespace

// type_identity_t keeps `value` out of deduction, so `samples` alone decides the type and a
// literal converts to it. Floats are compared with !=, so a NaN equals nothing, not even a NaN
// `value`.
template <class Sample>
bool RectEquals(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                std::type_identity_t<Sample> value) {
  if (rows < 1 || columns < 1) return true;
  const PlaneRows plane{samples, row_bytes};
  // What isn't uniform mostly shows at its corners.
  if (plane.Row(rows - 1)[columns - 1] != value) return false;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    if (AnyDiffers(plane.Row(row), columns, value)) return false;
  }
  return true;
}

bool AllBytesEqual(const uint8_t* bytes, int32_t count, uint8_t value) {
  return RectEquals(bytes, 1, count, count, value);
}

bool RectsEqual(const uint8_t* a, const uint8_t* b, int32_t rows, int32_t columns, ptrdiff_t a_row_bytes,
                ptrdiff_t b_row_bytes) {
  // A negative count would turn into a huge size_t for memcmp.
  if (columns < 1) return true;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    if (std::memcmp(a + row * a_row_bytes, b + row * b_row_bytes, static_cast<size_t>(columns)) != 0) return false;
  }
  return true;
}

// Takes the first sample as the candidate and tests all against it. Floats that are all NaN
// therefore give no value, and an empty rectangle looks like one full of zeros.
template <class Sample>
std::optional<Sample> UniformValue(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  if (rows < 1 || columns < 1) return Sample{};
  const Sample value = *samples;
  if (!RectEquals(samples, rows, columns, row_bytes, value)) return std::nullopt;
  return value;
}

std::optional<uint8_t> UniformByte(const uint8_t* bytes, int32_t count) { return UniformValue(bytes, 1, count, count); }

namespace {

template <class Sample>
int64_t Sum(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  int64_t sum = 0;
  const auto add = [&sum](ptrdiff_t count, const Sample* run) {
    // 65536 samples of at most 65535 add up to 4294901760, just under 2^32, so `part` can't wrap
    // before it joins the 64-bit sum.
    constexpr ptrdiff_t kFitsIn32Bits = 65536;
    for (ptrdiff_t start = 0; start < count; start += kFitsIn32Bits) {
      uint32_t part = 0;
      for (ptrdiff_t i = start; i < std::min(count, start + kFitsIn32Bits); ++i) part += run[i];
      sum += part;
    }
  };
  ForRuns(rows, columns, add, PlaneRows{samples, row_bytes});
  return sum;
}

}  // namespace

int64_t SumRect(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  return Sum(samples, rows, columns, row_bytes);
}

int64_t SumRect16(const uint16_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  return Sum(samples, rows, columns, row_bytes);
}

float SumRectFloat(const float* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  // The order of the additions decides the result: in whole groups of eight, every second sample has its own sum.
  const ptrdiff_t grouped = columns & ~7;
  float sums[2] = {};
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const float* run = PlaneRows{samples, row_bytes}.Row(row);
    // With 19 columns, samples 0 to 15 alternate between the two sums and samples 16 to 18 all go
    // to the first. Both sums carry on from row to row.
    for (ptrdiff_t i = 0; i < columns; ++i) sums[i < grouped ? i & 1 : 0] += run[i];
  }
  return sums[1] + sums[0];
}

int64_t SumStridedRect(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t step, ptrdiff_t row_bytes) {
  if (step == 1) return SumRect(samples, rows, columns, row_bytes);
  int64_t sum = 0;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) sum += samples[row * row_bytes + i * step];
  }
  return sum;
}

int64_t SumLookupRect(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                      const uint8_t table[256]) {
  int64_t sum = 0;
  ForSamples(
      rows, columns, [&](uint8_t sample) { sum += table[sample]; }, PlaneRows{samples, row_bytes});
  return sum;
}

int64_t SumBitsRect(const uint8_t* bits, int32_t rows, int32_t columns, ptrdiff_t row_bytes, int32_t bit_offset) {
  int64_t white = 0;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    for (ptrdiff_t i = 0; i < columns; ++i) white += !GetBit(bits + row * row_bytes, bit_offset + i);
  }
  // Clear bits are counted first and scaled once: 7 of them give 1785.
  return white * kFull8;
}

// A NaN counts, as it differs from 0; a negative zero doesn't.
template <class Sample>
int64_t CountNonZeroRect(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  int64_t count = 0;
  ForSamples(
      rows, columns, [&count](Sample sample) { count += sample != 0; }, PlaneRows{samples, row_bytes});
  return count;
}

// Adds to what `count` and `sum` already hold, so the caller sets them before the first call and
// can total several rectangles.
template <class Sample>
void MaskedSumRect(const Sample* samples, const Sample* mask, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                   ptrdiff_t mask_row_bytes, int64_t& count, SumOf<Sample>& sum) {
  int64_t masked_count = 0;
  SumOf<Sample> masked_sum = 0;
  const auto add = [&](Sample sample, Sample m) {
    masked_count += m != 0;
    // Choosing a zero, rather than multiplying by one, keeps a NaN behind a mask of 0 out of the
    // sum.
    masked_sum += m != 0 ? sample : Sample{};
  };
  ForSamples(rows, columns, add, PlaneRows{samples, row_bytes}, PlaneRows{mask, mask_row_bytes});
  count += masked_count;
  sum += masked_sum;
}

template <class Sample>
CRect FindBoundsRect(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                     std::type_identity_t<Sample> value) {
  const CRect empty{rows, columns, 0, 0};
  if (rows < 1 || columns < 1) return empty;
  const PlaneRows plane{samples, row_bytes};
  const auto differs = [&](int32_t row) { return AnyDiffers(plane.Row(row), columns, value); };

  CRect bounds = empty;
  for (bounds.top = 0; bounds.top < rows && !differs(bounds.top);) ++bounds.top;
  if (bounds.top == rows) return empty;
  // Needs no lower limit: the row at `top` is known to differ, so the search ends there at the
  // latest.
  for (bounds.bottom = rows; !differs(bounds.bottom - 1);) --bounds.bottom;

  // Each row is looked at outside the columns found so far only.
  for (int32_t row = bounds.top; row < bounds.bottom && (bounds.left > 0 || bounds.right < columns); ++row) {
    // Searches only the columns before `left`, which comes back unchanged when they are uniform.
    // It starts at `columns`, so the first row is searched whole: differences at 5 and 9 give left
    // 5 and right 10, and later rows can only widen that.
    bounds.left = static_cast<int32_t>(FirstDifference(plane.Row(row), bounds.left, value));
    bounds.right = static_cast<int32_t>(EndOfDifference(plane.Row(row), bounds.right, columns, value));
  }
  return bounds;
}

CRect FindNonExtremeBounds(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes, bool white) {
  return FindBoundsRect(samples, rows, columns, row_bytes, white ? kFull8 : 0);
}

template <class Sample>
bool FindThresholdBounds(const VPlaneDesc<const Sample>& plane, CRect& bounds, bool invert) {
  if (plane.IsEmpty()) return false;
  // Of rows or columns that repeat, one tells all.
  const int32_t rows = plane.row_bytes == 0 ? 1 : plane.rows;
  const int32_t columns = plane.column_bytes == 0 ? 1 : plane.columns;
  const auto counts = [&](int32_t row, int32_t column) {
    const double sample = plane.At(row, column);
    // Written as "not less", so that a NaN, for which the comparison fails, counts. Of bytes, 128
    // and above count, as 2 * 127 is below 255; inverted, 127 and below do. At 16 bits the middle
    // level, 16384, counts both ways.
    return !(2 * (invert ? SampleDepth<Sample>::kFull - sample : sample) < SampleDepth<Sample>::kFull);
  };

  CRect found{rows, columns, 0, 0};
  for (int32_t row = 0; row < rows; ++row) {
    // `first` may have to cross the whole row to learn whether it counts at all, while `end` stops
    // at the right edge found so far and so never falls below it.
    int32_t first = 0, end = columns;
    while (first < columns && !counts(row, first)) ++first;
    if (first == columns) continue;
    while (end > found.right && !counts(row, end - 1)) --end;
    found = {std::min(found.top, row), std::min(found.left, first), row + 1, end};
  }
  // Has to come before the next two lines, which set edges whether or not anything was found.
  if (found.IsEmpty()) return false;
  // One row or column stood for all its repeats, so the bounds stretch over the full plane again.
  if (rows == 1) found.bottom = plane.rows;
  if (columns == 1) found.right = plane.columns;
  // Only the incoming top and left matter: with 10 and 20 there, {2, 3, 6, 9} becomes {12, 23, 16,
  // 29}.
  bounds = {bounds.top + found.top, bounds.left + found.left, bounds.top + found.bottom, bounds.left + found.right};
  return true;
}

// These templates are defined here and only declared in the header, so other files can link just
// the types listed.
#define INSTANTIATE(Sample)                                                                                   \
  template int64_t CountNonZeroRect(const Sample*, int32_t, int32_t, ptrdiff_t);                              \
  template void MaskedSumRect(const Sample*, const Sample*, int32_t, int32_t, ptrdiff_t, ptrdiff_t, int64_t&, \
                              SumOf<Sample>&);                                                                \
  template bool FindThresholdBounds(const VPlaneDesc<const Sample>&, CRect&, bool)
INSTANTIATE(uint8_t);
INSTANTIATE(uint16_t);
INSTANTIATE(float);
#undef INSTANTIATE

#define INSTANTIATE(Sample)                                                                \
  template bool RectEquals(const Sample*, int32_t, int32_t, ptrdiff_t, Sample);            \
  template std::optional<Sample> UniformValue(const Sample*, int32_t, int32_t, ptrdiff_t); \
  template CRect FindBoundsRect(const Sample*, int32_t, int32_t, ptrdiff_t, Sample)
INSTANTIATE(uint8_t);
INSTANTIATE(uint16_t);
INSTANTIATE(uint32_t);
INSTANTIATE(float);
#undef INSTANTIATE

}  // namespace MemorySuite
