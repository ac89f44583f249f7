#include "formats/png/png_filter.h"

#include <algorithm>

using platform::PngFilter;

namespace {

// Subtracts what `predict` makes of the three neighbours. The first pixel has none on its left.
template <class Predict>
void Subtract(const uint8_t* row, const uint8_t* above, size_t size, size_t pixel_bytes, uint8_t* __restrict out,
              const Predict& predict) {
  const size_t first = std::min(pixel_bytes, size);
  for (size_t i = 0; i < first; ++i) out[i] = uint8_t(row[i] - predict(uint8_t(0), above[i], uint8_t(0)));
  for (size_t i = first; i < size; ++i)
    out[i] = uint8_t(row[i] - predict(row[i - pixel_bytes], above[i], above[i - pixel_bytes]));
}

void ApplyFilter(PngFilter filter, const uint8_t* row, const uint8_t* above, size_t size, size_t pixel_bytes,
                 uint8_t* out) {
  if (filter == PngFilter::kNone) std::copy_n(row, size, out);
  WithPrediction(filter, [&](const auto& predict) { Subtract(row, above, size, pixel_bytes, out, predict); });
}

}  // namespace

void FilterRow(PngFilter filter, std::span<const uint8_t> row, const uint8_t* above, size_t pixel_bytes,
               uint8_t* filtered) {
  filtered[0] = uint8_t(filter);
  ApplyFilter(filter, row.data(), above, row.size(), pixel_bytes, filtered + 1);
}

uint64_t SumMagnitudes(std::span<const uint8_t> bytes) {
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
