#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "optimise/keyed_cache.h"
#include "optimise/palette/color_count_table.h"
#include "optimise/targets/palettes/histogram_cache.h"
#include "target_settings/color_tables/color_table.h"

// Sorts popular colours by how much a palette needs them, the most important one last. Those that it must keep exactly
// are pinned: colours of large areas, and web colours already of smaller ones.
ColorTable ClassifyPinnedColors(uint64_t pixel_count, std::span<const ColorCount> popular);

std::vector<NativeQuad> GetPinnedColors(const ColorTable& table);  // the most important first

// Finds those colours for a document's targets, each target once.
class PinnedColorCache {
 public:
  explicit PinnedColorCache(HistogramCache& histograms) : histograms_(histograms) {}

  const ColorTable& MakePinned(const HistogramKey& key, LProgressScope* progress = nullptr);

  void Invalidate(const ChangeTest& is_touched);
  void Trim();
  void Clear() { tables_.Clear(); }

 private:
  HistogramCache& histograms_;
  KeyedCache<HistogramKey, ColorTable> tables_;
};
