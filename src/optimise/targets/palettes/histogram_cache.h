#pragma once

#include <functional>
#include <utility>
#include <vector>

#include "foundation/regions/gregion.h"
#include "imaging/core/image_ids.h"
#include "optimise/keyed_cache.h"
#include "optimise/palette/color_histogram.h"
#include "optimise/source_dependence.h"
#include "optimise/targets/sources/source_buffer_cache.h"
#include "optimise/targets/sources/zone_channel.h"
#include "target_settings/zoned_settings.h"

// The pixels that a palette is made for, and how they count.
struct HistogramKey {
  std::vector<FrameSetID> frame_sets;
  GRegion region;
  MatteSpec matte;
  ZonedInfo weighting = {};  // more of the palette goes to where this zone's channel is bright

  SourceDependence GetDependence() const { return {frame_sets, region, weighting.HasEmphasis()}; }

  friend bool operator<(const HistogramKey& a, const HistogramKey& b);
};

// Counts the colours of a document's targets, each target once.
class HistogramCache {
 public:
  HistogramCache(CSrcBufferCache& source, ZoneChannelCache& zones) : source_(source), zones_(zones) {}

  // Has the pixels ready, so that several threads may count them afterwards.
  void LoadPixels(const HistogramKey& key);

  // Good until the cache is next changed.
  const CHistogram& MakeHistogram(const HistogramKey& key, LProgressScope* progress = nullptr);

  // Hands the counter every picture that the key selects, with the rectangle to count and the weights of its pixels, or
  // null: CHistogram and CPopularColorFinder have an AddImage() like that.
  template <class Counter>
  void CountColors(const HistogramKey& key, Counter& counter, LProgressScope* progress) {
    VisitPixels(key, progress, [&](const auto& image, const GRect& rect, const auto* weights, LProgressScope& step) {
      counter.AddImage(image, rect, weights, &step);
    });
  }

  void Invalidate(const ChangeTest& is_touched);
  void Trim();
  void Clear() { histograms_.Clear(); }

 private:
  using Visitor = std::function<void(const Tamarind::ImageTileArray& image, const GRect& rect,
                                     const Tamarind::Channel* weights, LProgressScope& progress)>;
  void VisitPixels(const HistogramKey& key, LProgressScope* progress, const Visitor& visit);

  std::vector<std::pair<FrameSetID, int32_t>> ListFrames(const HistogramKey& key);

  CSrcBufferCache& source_;
  ZoneChannelCache& zones_;
  KeyedCache<HistogramKey, CHistogram> histograms_;
};
