#include <algorithm>
#include <cstring>

#include "imaging/suites/memory/memory_suite.h"
#include "imaging/suites/row_loops.h"

namespace MemorySuite {
namespace {

// Samples are tested in blocks of this size without a way out, which the compiler vectorises.
constexpr ptrdiff_t kBlock = 256;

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

bool RectsEqual(const uint8_t* a, const uint8_t* b, int32_t rows, int32_t columns, ptrdiff_t a_row_bytes,
                ptrdiff_t b_row_bytes) {
  if (columns < 1) return true;
  for (ptrdiff_t row = 0; row < rows; ++row) {
    if (std::memcmp(a + row * a_row_bytes, b + row * b_row_bytes, static_cast<size_t>(columns)) != 0) return false;
  }
  return true;
}

template <class Sample>
std::optional<Sample> UniformValue(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  if (rows < 1 || columns < 1) return Sample{};
  const Sample value = *samples;
  if (!RectEquals(samples, rows, columns, row_bytes, value)) return std::nullopt;
  return value;
}

namespace {

template <class Sample>
int64_t Sum(const Sample* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  int64_t sum = 0;
  const auto add = [&sum](ptrdiff_t count, const Sample* run) {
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

int64_t CountNonZeroRect(const uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes) {
  int64_t count = 0;
  ForSamples(
      rows, columns, [&count](uint8_t sample) { count += sample != 0; }, PlaneRows{samples, row_bytes});
  return count;
}

void MaskedSumRect(const uint8_t* samples, const uint8_t* mask, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                   ptrdiff_t mask_row_bytes, int64_t& count, int64_t& sum) {
  int64_t masked_count = 0;
  int64_t masked_sum = 0;
  const auto add = [&](uint8_t sample, uint8_t m) {
    masked_count += m != 0;
    masked_sum += m != 0 ? sample : 0;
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
  for (bounds.bottom = rows; !differs(bounds.bottom - 1);) --bounds.bottom;

  // Each row is looked at outside the columns found so far only.
  for (int32_t row = bounds.top; row < bounds.bottom && (bounds.left > 0 || bounds.right < columns); ++row) {
    bounds.left = static_cast<int32_t>(FirstDifference(plane.Row(row), bounds.left, value));
    bounds.right = static_cast<int32_t>(EndOfDifference(plane.Row(row), bounds.right, columns, value));
  }
  return bounds;
}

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
