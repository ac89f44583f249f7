#include "optimise/palette/palette_refinement.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <numeric>
#include <utility>
#include <vector>

#include "foundation/perf_timer.h"
#include "framework/core/progress_scope.h"

namespace JQM {
namespace {

constexpr int kMaxPasses = 50;
constexpr double kRest = 0.2;  // levels: a palette that moves less on average has settled
// Entries move in steps of 1/32 level. Differences fit 16 bits, which lets the search work on eight entries at once.
constexpr int kUnits = 32;

struct Color32 {
  int16_t red = 0;
  int16_t green = 0;
  int16_t blue = 0;
};

Color32 ToUnits(NativeQuad color) {
  return {int16_t(color.red * kUnits), int16_t(color.green * kUnits), int16_t(color.blue * kUnits)};
}

// The squared distances of a colour to all entries.
struct Distances {
  int count;
  int32_t least = INT32_MAX;
  std::array<int32_t, ColorTable::kMaxCount> to;

  int FindNearest() const {  // the first among equals
    return int(std::find(to.begin(), to.begin() + count, least) - to.begin());
  }
  int32_t GetLeastWithout(int entry) {
    to[size_t(entry)] = INT32_MAX;
    int32_t result = INT32_MAX;
    for (int i = 0; i < count; ++i) result = std::min(result, to[size_t(i)]);
    return result;
  }
};

// The palette being refined; pinned entries stand last. Channels lie apart for the search.
struct Palette {
  int count = 0;
  int pinned_begin = 0;
  alignas(64) std::array<int16_t, ColorTable::kMaxCount> red{}, green{}, blue{};

  Color32 Get(int i) const { return {red[size_t(i)], green[size_t(i)], blue[size_t(i)]}; }
  void Set(int i, Color32 color) {
    red[size_t(i)] = color.red;
    green[size_t(i)] = color.green;
    blue[size_t(i)] = color.blue;
  }

  template <bool weighted>
  Distances Measure(Color32 color) const {
    Distances distances;
    distances.count = count;
    int32_t least = INT32_MAX;
    for (int i = 0; i < count; ++i) {
      const int16_t r = int16_t(color.red - red[size_t(i)]), g = int16_t(color.green - green[size_t(i)]),
                    b = int16_t(color.blue - blue[size_t(i)]);
      const int32_t distance = weighted ? 3 * r * r + 6 * g * g + 2 * b * b : r * r + g * g + b * b;
      distances.to[size_t(i)] = distance;
      least = std::min(least, distance);
    }
    distances.least = least;
    return distances;
  }
};

// The samples that are nearest to one entry.
struct Cluster {
  uint64_t weight = 0;
  uint64_t red = 0;  // sums of levels
  uint64_t green = 0;
  uint64_t blue = 0;

  void Add(const ColorCount& sample) {
    weight += sample.count;
    red += sample.color.red * sample.count;
    green += sample.color.green * sample.count;
    blue += sample.color.blue * sample.count;
  }
};

// Moves each entry to the mean of the samples nearest to it. Returns how far, in levels, they moved on average.
template <bool weighted>
double MoveEntries(const std::vector<ColorCount>& samples, Palette& palette) {
  std::vector<Cluster> clusters(size_t(palette.count));
  for (const ColorCount& sample : samples) {
    clusters[size_t(palette.Measure<weighted>(ToUnits(sample.color)).FindNearest())].Add(sample);
  }
  double movement = 0;
  for (int i = 0; i < palette.pinned_begin; ++i) {
    const Cluster& cluster = clusters[size_t(i)];
    if (cluster.weight == 0) continue;
    const auto mean = [&](uint64_t sum) { return double(sum) / double(cluster.weight) * kUnits; };
    const double red = mean(cluster.red), green = mean(cluster.green), blue = mean(cluster.blue);
    const Color32 before = palette.Get(i);
    movement += std::hypot(red - before.red, green - before.green, blue - before.blue) / kUnits;
    palette.Set(i, {int16_t(red + 0.5), int16_t(green + 0.5), int16_t(blue + 0.5)});
  }
  return movement / palette.count;
}

// What an entry is worth to the picture. Errors are squared distances times weights.
struct Usefulness {
  uint64_t weight = 0;
  double error = 0;           // of the samples nearest to it
  double error_without = 0;   // how much it would grow if they had to go to other entries
  double greatest_error = 0;  // of a single sample
  NativeQuad worst_sample{};
};

struct Assessment {
  double error = 0;  // of the whole picture
  std::vector<Usefulness> entries;
};

template <bool weighted>
Assessment Assess(const std::vector<ColorCount>& samples, const Palette& palette) {
  Assessment result;
  result.entries.resize(size_t(palette.count));
  for (const auto& [color, count] : samples) {
    Distances distances = palette.Measure<weighted>(ToUnits(color));
    const int nearest = distances.FindNearest();
    const double error = double(distances.least) * double(count);
    Usefulness& entry = result.entries[size_t(nearest)];
    entry.weight += count;
    entry.error += error;
    entry.error_without += double(distances.GetLeastWithout(nearest)) * double(count) - error;
    if (error > entry.greatest_error) {
      entry.greatest_error = error;
      entry.worst_sample = color;
    }
    result.error += error;
  }
  return result;
}

// Means only find the nearest good palette. So entries that are hardly missed, or attract nothing, go to where the
// errors are greatest. Returns whether any did.
bool MoveToErrors(const std::vector<Usefulness>& entries, Palette& palette) {
  constexpr double kSaved = 2.0 / 3;  // of an entry's error, when a second one comes to help
  const auto sorted = [](int count, const auto& less) {
    std::vector<int> indexes(static_cast<size_t>(count));
    std::iota(indexes.begin(), indexes.end(), 0);
    std::ranges::stable_sort(indexes, less);
    return indexes;
  };
  const auto at = [&](int i) -> const Usefulness& { return entries[size_t(i)]; };
  const std::vector<int> needless =
      sorted(palette.pinned_begin, [&](int a, int b) { return at(a).error_without < at(b).error_without; });
  const std::vector<int> needy = sorted(palette.count, [&](int a, int b) { return at(a).error > at(b).error; });

  const size_t most = std::min(needless.size(), size_t(palette.count / 8 + 1));
  size_t moved = 0;
  for (; moved < most; ++moved) {
    const int from = needless[moved], to = needy[moved];
    // A colour that stands out is saved altogether, also by the entry that it has spoilt.
    const double saved = std::max(from == to ? 0 : at(to).error * kSaved, at(to).greatest_error);
    if (saved <= at(from).error_without) break;
    palette.Set(from, ToUnits(at(to).worst_sample));
  }
  return moved > 0;
}

// Returns what the entries are worth in the end.
template <bool weighted>
Assessment Refine(const std::vector<ColorCount>& samples, Palette& palette, LProgressScope* progress) {
  constexpr double kWorthwhile = 0.995;  // of the error before
  Palette best = palette;
  Assessment least;
  for (int pass = 0;;) {
    while (++pass < kMaxPasses && MoveEntries<weighted>(samples, palette) > kRest) {
    }
    if (progress) progress->SetProgress((progress->GetProgress() + 1) / 2);
    Assessment now = Assess<weighted>(samples, palette);
    const bool is_first = least.entries.empty(), goes_on = is_first || now.error < least.error * kWorthwhile;
    if (is_first || now.error < least.error) {
      least = std::move(now);
      best = palette;
    }
    if (!goes_on || pass >= kMaxPasses || !MoveToErrors(least.entries, palette)) break;
  }
  palette = best;
  return least;
}

}  // namespace

ColorTable RefineWithJQM(const ColorTable& table, const CHistogram& histogram, bool weighted,
                         LProgressScope* progress) {
  if (table.IsExact()) return table;
  PerfTimer timer("JQM::RefineWithJQM");

  const ColorTable::Range pinned = table.GetPinnedRange();
  Palette palette{.count = pinned.end, .pinned_begin = pinned.begin};
  if (palette.count == 0) return table;
  for (int i = 0; i < palette.count; ++i) palette.Set(i, ToUnits(table.GetColor(i)));

  const std::vector<ColorCount> samples = histogram.GetColors();
  const Assessment result =
      weighted ? Refine<true>(samples, palette, progress) : Refine<false>(samples, palette, progress);

  ColorTable refined = table;  // with its transparent entry
  for (int i = 0; i < palette.count; ++i) {
    const Color32 color = palette.Get(i);
    const auto round = [](int16_t units) { return uint8_t((units + kUnits / 2) / kUnits); };
    refined.SetColor(i, {round(color.blue), round(color.green), round(color.red), 255});
    refined.SetWeight(i, result.entries[size_t(i)].weight);
  }
  if (progress) progress->SetProgress(1);
  return refined;
}

}  // namespace JQM
