#include "formats/png/png_filter.h"

#include <algorithm>
#include <cstdlib>
#include <limits>

namespace {

using enum PngFilter;

// The neighbour that is closest to left + above - corner; ties go to the left, then above.
inline uint8_t PredictPaeth(uint8_t left, uint8_t above, uint8_t corner) {
  const int to_left = std::abs(above - corner), to_above = std::abs(left - corner);
  const int to_corner = std::abs(left + above - 2 * corner);
  const uint8_t nearer = to_above <= to_corner ? above : corner;
  return to_left <= to_above && to_left <= to_corner ? left : nearer;
}

// Subtracts what `predict` makes of the three neighbours. The first pixel has none on its left.
template <class Predict>
void Subtract(const uint8_t* row, const uint8_t* above, size_t size, size_t pixel_bytes, uint8_t* __restrict out,
              const Predict& predict) {
  const size_t first = std::min(pixel_bytes, size);
  for (size_t i = 0; i < first; ++i) out[i] = uint8_t(row[i] - predict(uint8_t(0), above[i], uint8_t(0)));
  for (size_t i = first; i < size; ++i)
    out[i] = uint8_t(row[i] - predict(row[i - pixel_bytes], above[i], above[i - pixel_bytes]));
}

// The way back, in place.
template <class Predict>
void Restore(std::span<uint8_t> row, const uint8_t* above, size_t pixel_bytes, const Predict& predict) {
  const size_t first = std::min(pixel_bytes, row.size());
  for (size_t i = 0; i < first; ++i) row[i] = uint8_t(row[i] + predict(uint8_t(0), above[i], uint8_t(0)));
  for (size_t i = first; i < row.size(); ++i)
    row[i] = uint8_t(row[i] + predict(row[i - pixel_bytes], above[i], above[i - pixel_bytes]));
}

// Calls `work` with what the filter predicts from the neighbours; not for a number without a filter.
template <class Work>
void WithPrediction(PngFilter filter, const Work& work) {
  switch (filter) {
    case kSub:
      return work([](uint8_t left, uint8_t, uint8_t) { return left; });
    case kUp:
      return work([](uint8_t, uint8_t up, uint8_t) { return up; });
    case kAverage:
      return work([](uint8_t left, uint8_t up, uint8_t) { return uint8_t((left + up) / 2); });
    case kPaeth:
      return work(PredictPaeth);
    default:
      return;
  }
}

void ApplyFilter(PngFilter filter, const uint8_t* row, const uint8_t* above, size_t size, size_t pixel_bytes,
                 uint8_t* out) {
  if (filter == kNone) std::copy_n(row, size, out);
  WithPrediction(filter, [&](const auto& predict) { Subtract(row, above, size, pixel_bytes, out, predict); });
}

// How far the bytes are from 0, taken as signed numbers.
uint64_t SumMagnitudes(const std::vector<uint8_t>& bytes) {
  uint64_t sum = 0;
  constexpr size_t kRun = 1 << 16;  // short enough for a 32-bit sum
  for (size_t start = 0; start < bytes.size(); start += kRun) {
    uint32_t part = 0;
    const size_t end = std::min(start + kRun, bytes.size());
    for (size_t i = start; i < end; ++i) part += std::min<uint8_t>(bytes[i], uint8_t(-bytes[i]));
    sum += part;
  }
  return sum;
}

}  // namespace

void FilterRowWith(PngFilter filter, std::span<const uint8_t> row, const uint8_t* above, size_t pixel_bytes,
                   uint8_t* filtered) {
  filtered[0] = uint8_t(filter);
  ApplyFilter(filter, row.data(), above, row.size(), pixel_bytes, filtered + 1);
}

void PngRowFilter::FilterRow(std::span<const uint8_t> row, const uint8_t* above, uint8_t* filtered) {
  best_.resize(row.size());
  candidate_.resize(row.size());
  uint64_t least = std::numeric_limits<uint64_t>::max();
  for (PngFilter filter : {kNone, kSub, kUp, kAverage, kPaeth}) {
    ApplyFilter(filter, row.data(), above, row.size(), pixel_bytes_, candidate_.data());
    const uint64_t sum = SumMagnitudes(candidate_);
    if (sum >= least) continue;
    least = sum;
    filtered[0] = uint8_t(filter);
    best_.swap(candidate_);
  }
  std::copy(best_.begin(), best_.end(), filtered + 1);
}

void UnfilterRow(uint8_t filter, std::span<uint8_t> row, const uint8_t* above, size_t pixel_bytes) {
  WithPrediction(PngFilter(filter), [&](const auto& predict) { Restore(row, above, pixel_bytes, predict); });
}
