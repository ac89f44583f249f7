/*
 * Resamples planes in several ways: by tables of coordinates, by weighted taps along one axis, by
 * a scale and shift for each row, or by a quotient for each column. The weighted ways end in
 * `Finish`, which turns a sum of samples times weights back into a sample. `Mix` hands it the sum
 * of one pixel, `MixRows` those of a block of columns. Only `ResampleRow` and `Project` catch
 * positions far beside a row, and give them a margin sample; otherwise tables, positions and
 * phases are used untested and must be right.
 */
#include <array>
#include <cassert>
#include <cstdlib>
#include <type_traits>
#include <vector>

#include "imaging/suites/bit_rows.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/resample/resample_suite.h"
#include "imaging/suites/row_loops.h"
#include "imaging/suites/sample_depth.h"

namespace ResampleSuite {
namespace {

// A sum of samples times weights.
template <class Sample>
using Sum = std::conditional_t<sizeof(Sample) == 1, int32_t, std::conditional_t<sizeof(Sample) == 2, int64_t, float>>;

// Integers are rounded to nearest and then clamped, because negative weights can push a sum below
// 0 or above full scale. Samples 10 and 13 with weights of 8192 each sum to 188416, which gives
// 12. Floats are only scaled back and may leave the range from 0 to 1.
template <class Sample>
Sample Finish(Sum<Sample> sum) {
  constexpr int kOne = 1 << Kernel::kWeightBits;
  if constexpr (std::is_same_v<Sample, float>) {
    return sum * (1.0f / kOne);
  } else {
    return Sample(std::clamp<Sum<Sample>>((sum + kOne / 2) >> Kernel::kWeightBits, 0, SampleDepth<Sample>::kFull));
  }
}

template <class Sample, class Weight, class Taps>
Sample Mix(const Sample* samples, const Weight* weights, Taps taps, ptrdiff_t phase) {
  // The taps of a phase lie together, so phase 3 of a kernel with 4 taps starts at entry 12.
  weights += phase * taps;
  Sum<Sample> sum = 0;
  for (int32_t k = 0; k < taps; ++k) sum += Sum<Sample>(samples[k]) * weights[k];
  return Finish<Sample>(sum);
}

// The usual numbers of taps are handed on as constants, which unrolls `Mix`.
template <class Work>
void WithTaps(const Kernel& kernel, const Work& work) {
  if (kernel.taps == 2) return work(std::integral_constant<int32_t, 2>{});
  if (kernel.taps == 4) return work(std::integral_constant<int32_t, 4>{});
  work(kernel.taps);
}

// Adds one source row after another to a block of sums, so that the inner loop runs along samples
// and not down a column. The sums fit a small array on the stack: 600 columns go as 256, 256 and
// 88. Without weights the sums stay 0.
template <class Sample>
void MixRows(PlaneRows<const Sample> source, std::span<const int16_t> weights, Sample* destination, ptrdiff_t columns) {
  constexpr ptrdiff_t kBlock = 256;
  for (ptrdiff_t start = 0; start < columns; start += kBlock) {
    const ptrdiff_t count = std::min(kBlock, columns - start);
    std::array<Sum<Sample>, kBlock> sums{};
    for (ptrdiff_t k = 0; k < std::ssize(weights); ++k) {
      const Sample* samples = source.Row(k) + start;
      const int16_t weight = weights[size_t(k)];
      // A 16-bit sample times a weight still fits an int; it is the sum over the taps that needs
      // 64 bits.
      for (ptrdiff_t i = 0; i < count; ++i) sums[size_t(i)] += Sum<Sample>(samples[i] * weight);
    }
    std::transform(sums.begin(), sums.begin() + count, destination + start, Finish<Sample>);
  }
}

template <class Sample, class Weight, class Taps>
void ResampleRow(const Weight* weights, Taps taps, const Sample* source, Sample* destination, int32_t width,
                 int32_t columns, int32_t offset, int32_t scale, bool nearest) {
  // Both are read whatever follows, so even a row of scale 0 needs three valid samples on each
  // side.
  const Sample before = source[-3], behind = source[int64_t{width} + 2];
  if (scale == 0) return std::fill(destination, destination + columns, before);

  // With 32 bits of fraction; a row that is squeezed to nothing has more than 32 before them.
  constexpr double kOne = 0x1p32;
  // Source samples per column: 100 samples that come to 200 columns have a scale of 51200 and a
  // step of 0.5. With an offset of 512, which is two columns, the row starts at -1, and column 2
  // takes position 0. A negative scale makes the step negative and mirrors the row.
  const auto step = __int128(256 * kOne * width / scale);
  // The half makes the later rounding down find the nearest sample; a kernel needs the plain
  // fraction for its phase.
  const __int128 start = (nearest ? int64_t(kOne / 2) : 0) - __int128(kOne * width * offset / scale);
  const auto is_beside = [&](ptrdiff_t i) {
    const auto whole = int64_t((start + i * step) >> 32);
    if (whole >= -2 && whole <= int64_t{width} + 2) return false;
    destination[i] = whole < 0 ? before : behind;
    return true;
  };
  // Positions never turn back along a row, so the columns beside it lie at the two ends. Once
  // these are filled, the run between them needs no more tests.
  ptrdiff_t first = 0, end = columns;
  while (first < end && is_beside(first)) ++first;
  while (first < end && is_beside(end - 1)) --end;
  // Between them 64 bits are enough.
  auto position = uint64_t(start + first * step);
  for (ptrdiff_t i = first; i < end; ++i, position += uint64_t(step)) {
    // The upper half is the whole position, negative before the row, and the top 7 bits of the
    // lower half are the phase: a fraction of 0.5 gives phase 64. Four taps run from whole - 1 to
    // whole + 2. From the range that `is_beside` lets through follow `MarginBefore` and
    // `MarginBehind`, so change them together.
    const int64_t whole = int64_t(position) >> 32;
    destination[i] =
        nearest ? source[whole] : Mix(source + whole + 1 - (taps + 1) / 2, weights, taps, uint32_t(position) >> 25);
  }
}

uint8_t Project(const Kernel& kernel, const uint8_t* source, int32_t width, double b, double d, bool nearest) {
  // This is 2048 * b / d; a divisor of 0 counts as a place before the row.
  const double x = d == 0 ? -2 : b / (d / 2048);
  if (x <= -2) return source[-2];
  if (x >= width + 1.0) return source[int64_t{width} + 1];
  if (nearest) return source[int64_t(x + 0.5)];
  // At 3.75 the taps begin at sample 3, and 480 & 127 gives phase 96.
  return Mix(source + int64_t(x), kernel.weights.data(), kernel.taps,
             int64_t(Kernel::kPhases * x) & (Kernel::kPhases - 1));
}

}  // namespace

template <class Sample>
void NearestByTables(const Sample* source, Sample* destination, int32_t rows, int32_t columns, int32_t origin_row,
                     int32_t origin_column, const int32_t* row_table, const int32_t* column_table,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const PlaneRows to{destination, destination_row_bytes};
  for (ptrdiff_t row = 0; row < rows && columns > 0; ++row) {
    Sample* out = to.Row(row);
    // A repeated row is copied from the finished one above it. With the table 5, 5, 6 and origin
    // row 5, row 1 is such a copy and row 2 reads source row 1.
    if (row > 0 && row_table[row] == row_table[row - 1]) {
      std::copy_n(to.Row(row - 1), columns, out);
      continue;
    }
    const Sample* in = PlaneRows{source, source_row_bytes}.Row(ptrdiff_t{row_table[row]} - origin_row);
    for (ptrdiff_t i = 0; i < columns; ++i) out[i] = in[ptrdiff_t{column_table[i]} - origin_column];
  }
}

void NearestByTables1(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t origin_row,
                      int32_t origin_column, int32_t source_bit_offset, int32_t destination_bit_offset,
                      const int32_t* row_table, const int32_t* column_table, ptrdiff_t source_row_bytes,
                      ptrdiff_t destination_row_bytes) {
  // Turns a table entry into a bit of the row: with bit offset 3 and origin column 100, entry 102
  // is bit 5.
  const ptrdiff_t shift = ptrdiff_t{source_bit_offset} - origin_column;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const uint8_t* in = source + (ptrdiff_t{row_table[row]} - origin_row) * source_row_bytes;
    uint8_t* out = destination + row * destination_row_bytes;
    for (ptrdiff_t i = 0; i < columns; ++i)
      PutBit(out, destination_bit_offset + i, GetBit(in, shift + column_table[i]));
  }
}

template <class Sample>
void KernelPassH(const Kernel& kernel, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                 const int32_t* positions, const uint8_t* phases, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes) {
  WithTaps(kernel, [=](auto taps) {
    // Deeper samples without taps go through `Mix`, whose empty sum makes them 0.
    const bool copies = sizeof(Sample) == 1 && taps == 0;
    const Kernel own = kernel;  // no byte that is written can be part of it
    for (ptrdiff_t row = 0; row < rows; ++row) {
      // Four taps at position 10 take samples 9 to 12.
      const Sample* in = PlaneRows{source, source_row_bytes}.Row(row) + 1 - taps / 2;
      Sample* out = PlaneRows{destination, destination_row_bytes}.Row(row);
      for (ptrdiff_t i = 0; i < columns; ++i)
        out[i] = copies ? in[positions[i]] : Mix(in + positions[i], own.weights.data(), taps, phases[i]);
    }
  });
}

template <class Sample>
void KernelPassV(const Kernel& kernel, const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                 const int32_t* positions, const uint8_t* phases, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes) {
  const auto taps = size_t(kernel.taps);
  for (ptrdiff_t row = 0; row < rows && columns > 0; ++row) {
    // The first of the source rows that are mixed, or the one to copy if there are no taps.
    const Sample* first = PlaneRows{source, source_row_bytes}.Row(ptrdiff_t{positions[row]} + 1 - kernel.taps / 2);
    Sample* out = PlaneRows{destination, destination_row_bytes}.Row(row);
    if (sizeof(Sample) == 1 && taps == 0) {
      std::copy_n(first, columns, out);
    } else {
      MixRows(PlaneRows{first, source_row_bytes}, kernel.weights.subspan(phases[row] * taps, taps), out, columns);
    }
  }
}

template <class Sample>
void ResampleRows(const Kernel& kernel, const Sample* source, Sample* destination, int32_t rows, int32_t width,
                  int32_t columns, const int32_t* offsets, const int32_t* scales, ptrdiff_t source_row_bytes,
                  ptrdiff_t destination_row_bytes, bool nearest) {
  [[maybe_unused]] const int32_t reach = nearest ? 0 : kernel.taps;
  // The gap between two rows must hold the margin behind one and the margin before the next, which
  // is 3 + 5 samples for 4 taps. Row bytes of 0 use the same source row again and again.
  assert(rows < 2 || source_row_bytes == 0 ||
         std::abs(source_row_bytes) / ptrdiff_t{sizeof(Sample)} - width >= MarginBefore(reach) + MarginBehind(reach));
  // Floats are multiplied by floats.
  const std::vector<std::conditional_t<std::is_same_v<Sample, float>, float, int16_t>> weights(kernel.weights.begin(),
                                                                                               kernel.weights.end());
  WithTaps(kernel, [&](auto taps) {
    for (ptrdiff_t row = 0; row < rows && columns > 0; ++row) {
      ResampleRow(weights.data(), taps, PlaneRows{source, source_row_bytes}.Row(row),
                  PlaneRows{destination, destination_row_bytes}.Row(row), width, columns, offsets[row], scales[row],
                  nearest);
    }
  });
}

void ProjectRows8(const Kernel& kernel, const uint8_t* source, uint8_t* destination, int32_t rows, int32_t width,
                  int32_t columns, const ProjectedRow* projections, ptrdiff_t source_row_bytes,
                  ptrdiff_t destination_row_bytes, bool nearest) {
  // Dividing by 32 is exact in a double, so adding up the steps along a row doesn't drift while
  // the values stay below 2^53 units.
  const auto real = [](int64_t fixed) { return double(fixed) / 32; };
  for (ptrdiff_t row = 0; row < rows; ++row) {
    const double b_step = real(projections[row].b_step), d_step = real(projections[row].d_step);
    double b = real(projections[row].b), d = real(projections[row].d);
    for (ptrdiff_t i = 0; i < columns; ++i, b += b_step, d += d_step) {
      destination[row * destination_row_bytes + i] =
          Project(kernel, source + row * source_row_bytes, width, b, d, nearest);
    }
  }
}

// The header only declares these templates, so the instances that the table points to have to be
// made here.
INSTANTIATE_FOR_ALL_DEPTHS(NearestByTables);
INSTANTIATE_FOR_ALL_DEPTHS(KernelPassH);
INSTANTIATE_FOR_ALL_DEPTHS(KernelPassV);
INSTANTIATE_FOR_ALL_DEPTHS(ResampleRows);

}  // namespace ResampleSuite
