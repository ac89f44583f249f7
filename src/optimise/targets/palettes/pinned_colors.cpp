#include "optimise/targets/palettes/pinned_colors.h"

#include <algorithm>

#include "foundation/perf_timer.h"
#include "optimise/palette/popular_color_finder.h"
#include "target_settings/color_tables/color_table_search.h"

namespace {

constexpr size_t kCandidates = 16;

enum class Importance { kNotPinned, kFrequent, kWeb, kDominant };

Importance Classify(const ColorCount& candidate, uint64_t pixel_count) {
  if (candidate.count > pixel_count / 5) return Importance::kDominant;
  if (candidate.count > pixel_count / 100 && IsWebSafeColor(candidate.color)) return Importance::kWeb;
  if (candidate.count > pixel_count / 50) return Importance::kFrequent;
  return Importance::kNotPinned;
}

}  // namespace

ColorTable ClassifyPinnedColors(uint64_t pixel_count, std::span<const ColorCount> popular) {
  std::vector<ColorCount> sorted(popular.begin(), popular.end());
  const auto importance = [&](const ColorCount& color) { return std::pair(Classify(color, pixel_count), color.count); };
  std::ranges::stable_sort(sorted, {}, importance);
  ColorTable table;
  for (const ColorCount& color : sorted) table.Append(color.color, color.count);
  table.SetPinnedCount(int(std::ranges::count_if(
      sorted, [&](const ColorCount& color) { return Classify(color, pixel_count) != Importance::kNotPinned; })));
  return table;
}

std::vector<NativeQuad> GetPinnedColors(const ColorTable& table) {
  const ColorTable::Range pinned = table.GetPinnedRange();
  std::vector<NativeQuad> colors;
  for (int i = pinned.end; i-- > pinned.begin;) colors.push_back(table.GetColor(i));
  return colors;
}

const ColorTable& PinnedColorCache::MakePinned(const HistogramKey& key, LProgressScope* progress) {
  return tables_.GetOrMake(key, [&] {
    PerfTimer timer("MakePinned");
    const CHistogram& histogram = histograms_.MakeHistogram(key);
    const uint64_t total = histogram.GetTotalCount();
    ColorTable table = ClassifyPinnedColors(total, histogram.GetTopColors(kCandidates));
    if (histogram.GetPrecision() == 1 || table.GetPinnedCount() == 0) return table;

    // The histogram knows these colours only roughly.
    CPopularColorFinder finder(key.matte, histogram.GetPrecision(), GetPinnedColors(table));
    histograms_.CountColors(key, finder, progress);
    return ClassifyPinnedColors(total, finder.GetTopColors(kCandidates));
  });
}

void PinnedColorCache::Invalidate(const ChangeTest& is_touched) {
  tables_.EraseIf([&](const HistogramKey& key) { return is_touched(key.GetDependence()); });
}

void PinnedColorCache::Trim() {
  constexpr size_t kTablesToKeep = 4096;
  tables_.Trim(kTablesToKeep);
}
