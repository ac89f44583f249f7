#pragma once

#include <algorithm>
#include <vector>

#include "foundation/parallel.h"
#include "foundation/rounding.h"
#include "framework/core/progress_scope.h"
#include "imaging/pixels/tiles/image_tile_array.h"

// Lets `counter` count the pixels of a rectangle.
template <class Counter>
void CountRows(Counter& counter, const Tamarind::ImageTileArray& image, const GRect& rect,
               const Tamarind::Channel* weights) {
  std::vector<NativeQuad> pixels(size_t(rect.Width()));
  std::vector<uint8_t> weight_row(weights ? pixels.size() : 0);
  for (int32_t y = rect.top; y < rect.bottom; ++y) {
    EndPieceIfGivenUp();
    const GRect row{rect.left, y, rect.right, y + 1};
    image.ReadInterleaved(row, pixels.data(), 0);
    if (weights) weights->ReadPixels(row, weight_row.data(), 0, 1, Tamarind::EdgeMode::kRepeat);
    counter.AddPixels(pixels, weights ? weight_row.data() : nullptr);
  }
}

// The same for large rectangles: copies of what `make_empty` gives count a band of rows each and are added to `total`
// from top to bottom, so that the result is the same for any number of threads.
template <class Counter, class MakeEmpty>
void CountByBands(Counter& total, const MakeEmpty& make_empty, const Tamarind::ImageTileArray& image, const GRect& rect,
                  const Tamarind::Channel* weights, LProgressScope* progress) {
  constexpr int64_t kBandPixels = 1 << 19;
  constexpr int64_t kBandsAtOnce = 16;
  if (rect.IsEmpty()) return;
  if (rect.Area() <= kBandPixels) return CountRows(total, image, rect, weights);

  const int64_t rows = std::max<int64_t>(1, kBandPixels / rect.Width());
  const int64_t bands = DivideUp<int64_t>(rect.Height(), rows);
  for (int64_t first = 0; first < bands; first += kBandsAtOnce) {
    std::vector<Counter> counters(size_t(std::min(kBandsAtOnce, bands - first)), make_empty());
    const auto count_band = [&](int64_t i) {
      const int32_t top = int32_t(rect.top + (first + i) * rows);
      const int32_t bottom = int32_t(std::min<int64_t>(rect.bottom, top + rows));
      CountRows(counters[size_t(i)], image, {rect.left, top, rect.right, bottom}, weights);
    };
    const auto report = [&](double done) {
      if (progress) progress->SetProgress((double(first) + done * double(counters.size())) / double(bands));
    };
    ParallelRows(int64_t(counters.size()), kBandPixels, count_band, report);
    for (const Counter& counter : counters) total.Merge(counter);
    report(1);
  }
}
