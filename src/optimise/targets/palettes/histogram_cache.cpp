#include "optimise/targets/palettes/histogram_cache.h"

#include <tuple>

#include "foundation/perf_timer.h"
#include "framework/core/progress_scope.h"

bool operator<(const HistogramKey& a, const HistogramKey& b) {
  const auto order = [](const HistogramKey& key) {
    return std::tie(key.frame_sets, key.matte, key.weighting, key.region);
  };
  return order(a) < order(b);
}

const CHistogram& HistogramCache::MakeHistogram(const HistogramKey& key, LProgressScope* progress) {
  return histograms_.GetOrMake(key, [&] {
    PerfTimer timer("MakeHistogram");
    CHistogram histogram(key.matte);
    CountColors(key, histogram, progress);
    return histogram;
  });
}

void HistogramCache::Invalidate(const ChangeTest& is_touched) {
  histograms_.EraseIf([&](const HistogramKey& key) { return is_touched(key.GetDependence()); });
}

void HistogramCache::Trim() {
  constexpr size_t kHistogramsToKeep = 64;  // each takes some hundred kilobytes
  histograms_.Trim(kHistogramsToKeep);
}

void HistogramCache::LoadPixels(const HistogramKey& key) {
  zones_.Get(Zone::kHistogramWeight, key.weighting);
  for (const auto& [frame_set, frame] : ListFrames(key)) source_.GetFrame(frame_set, frame);
}

std::vector<std::pair<FrameSetID, int32_t>> HistogramCache::ListFrames(const HistogramKey& key) {
  std::vector<std::pair<FrameSetID, int32_t>> frames;
  for (const FrameSetID frame_set : key.frame_sets) {
    const int32_t count = source_.CountDistinctFrames(frame_set, key.region);
    for (int32_t frame = 0; frame < count; ++frame) frames.emplace_back(frame_set, frame);
  }
  return frames;
}

void HistogramCache::VisitPixels(const HistogramKey& key, LProgressScope* progress, const Visitor& visit) {
  const std::vector<std::pair<FrameSetID, int32_t>> frames = ListFrames(key);
  const Tamarind::Channel* weights = zones_.Get(Zone::kHistogramWeight, key.weighting);
  for (size_t i = 0; i < frames.size(); ++i) {
    LProgressScope step(progress, double(i + 1) / double(frames.size()));
    LProgressScope rendering(&step, 0.2);
    const Tamarind::ImageTileArray pixels = source_.GetFrame(frames[i].first, frames[i].second, &rendering);
    const std::span<const GRect> rects = key.region.GetRects();
    for (size_t k = 0; k < rects.size(); ++k) {
      LProgressScope counting(&step, 0.2 + 0.8 * double(k + 1) / double(rects.size()));
      visit(pixels, rects[k], weights, counting);
      counting.SetProgress(1);
    }
  }
}
