#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include "foundation/parallel.h"
#include "framework/core/progress_scope.h"
#include "imaging/core/pixels/image_tile_array.h"

// Lets copies of `empty` count the pixels of a rectangle, a band of rows each, and adds them to `total` from top to
// bottom, so that the result is the same for any number of threads.
template <class Counter>
void CountByBands(Counter& total, const Counter& empty, const Tamarind::ImageTileArray& image, const GRect& rect,
                  const Tamarind::Channel* weights, LProgressScope* progress) {
  constexpr int64_t kBandPixels = 1 << 18;
  constexpr int64_t kBandsAtOnce = 32;
  if (rect.IsEmpty()) return;

  const auto count_band = [&](const GRect& band) {
    Counter counter = empty;
    std::vector<NativeQuad> pixels(size_t(band.Width()));
    std::vector<uint8_t> weight_row(weights ? pixels.size() : 0);
    for (int32_t y = band.top; y < band.bottom; ++y) {
      const GRect row{band.left, y, band.right, y + 1};
      image.ReadInterleaved(row, pixels.data(), 0);
      if (weights) weights->ReadPixels(row, weight_row.data(), 0, 1, Tamarind::EdgeMode::kRepeat);
      counter.AddPixels(pixels, weights ? weight_row.data() : nullptr);
    }
    return counter;
  };

  const int64_t rows = std::max<int64_t>(1, kBandPixels / rect.Width());
  const int64_t bands = (rect.Height() + rows - 1) / rows;
  for (int64_t first = 0; first < bands; first += kBandsAtOnce) {
    std::vector<std::optional<Counter>> counters(size_t(std::min(kBandsAtOnce, bands - first)));
    ParallelFor(int64_t(counters.size()), [&](int64_t i) {
      const int32_t top = int32_t(rect.top + (first + i) * rows);
      counters[size_t(i)] =
          count_band({rect.left, top, rect.right, int32_t(std::min<int64_t>(rect.bottom, top + rows))});
    });
    for (const std::optional<Counter>& counter : counters) total.Merge(*counter);
    if (progress) progress->SetProgress(double(first + int64_t(counters.size())) / double(bands));
  }
}
