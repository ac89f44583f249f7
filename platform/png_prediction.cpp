#include "platform/png_prediction.h"

#include <algorithm>

namespace platform {
namespace {

// Adds what `predict` makes of the three neighbours. The first pixel has none on its left.
template <class Predict>
void Restore(std::span<uint8_t> row, const uint8_t* above, size_t pixel_bytes, const Predict& predict) {
  const size_t first = std::min(pixel_bytes, row.size());
  for (size_t i = 0; i < first; ++i) row[i] = uint8_t(row[i] + predict(uint8_t(0), above[i], uint8_t(0)));
  for (size_t i = first; i < row.size(); ++i)
    row[i] = uint8_t(row[i] + predict(row[i - pixel_bytes], above[i], above[i - pixel_bytes]));
}

}  // namespace

void UnfilterRow(PngFilter filter, std::span<uint8_t> row, const uint8_t* above, size_t pixel_bytes) {
  WithPrediction(filter, [&](const auto& predict) { Restore(row, above, pixel_bytes, predict); });
}

}  // namespace platform
