#include "optimise/palette/palette_refinement.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "foundation/perf_timer.h"
#include "framework/core/progress_scope.h"

namespace JQM {
namespace {

constexpr int kMaxPasses = 50;
constexpr double kRest = 0.1;  // levels: a palette that moves less on average is done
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

struct Nearest {
  int index;
  int32_t distance;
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

  // The entry with the least squared distance, the first among equals.
  template <bool weighted>
  Nearest FindNearest(Color32 color) const {
    std::array<int32_t, ColorTable::kMaxCount> distances;
    int32_t best = INT32_MAX;
    for (int i = 0; i < count; ++i) {
      const int16_t r = int16_t(color.red - red[size_t(i)]), g = int16_t(color.green - green[size_t(i)]),
                    b = int16_t(color.blue - blue[size_t(i)]);
      const int32_t distance = weighted ? 3 * r * r + 6 * g * g + 2 * b * b : r * r + g * g + b * b;
      distances[size_t(i)] = distance;
      best = std::min(best, distance);
    }
    return {int(std::find(distances.begin(), distances.begin() + count, best) - distances.begin()), best};
  }
};

// What one entry attracted in a pass.
struct Cluster {
  uint64_t weight = 0;
  uint64_t red = 0;  // sums of levels
  uint64_t green = 0;
  uint64_t blue = 0;
  double distances = 0;          // sum of the distances to the entry
  double squared_distances = 0;  // and of their squares
  ColorCount heaviest{};
  ColorCount second{};

  void Add(const ColorCount& sample, double squared_distance) {
    const auto& [color, count] = sample;
    weight += count;
    red += color.red * count;
    green += color.green * count;
    blue += color.blue * count;
    squared_distances += squared_distance * double(count);
    distances += std::sqrt(squared_distance) * double(count);
    if (count > heaviest.count) {
      second = std::exchange(heaviest, sample);
    } else if (count > second.count) {
      second = sample;
    }
  }

  // How widely the samples are strewn: the variance of their distances. A single colour can't be divided.
  double GetSpread() const {
    if (second.count == 0) return 0;
    const double n = double(weight);
    return (squared_distances - distances * distances / n) / (n - 1);
  }
};

using Clusters = std::vector<Cluster>;

template <bool weighted>
Clusters Assign(const std::vector<ColorCount>& samples, const Palette& palette) {
  Clusters clusters(size_t(palette.count));
  for (const ColorCount& sample : samples) {
    const Nearest nearest = palette.FindNearest<weighted>(ToUnits(sample.color));
    clusters[size_t(nearest.index)].Add(sample, nearest.distance / double(kUnits * kUnits));
  }
  return clusters;
}

// Gives entries that attracted nothing a colour of the clusters that are strewn widest.
class Refill {
 public:
  Refill(const Clusters& clusters, Palette& palette) : clusters_(clusters), palette_(palette) {
    for (const Cluster& cluster : clusters) spreads_.push_back(cluster.GetSpread());
  }

  // Returns the entry that gave a colour away, or nothing when none has one to give.
  std::optional<int> MoveToWidest(int empty) {
    const auto widest = std::ranges::max_element(spreads_);
    if (*widest <= 0) return {};
    *widest = 0;
    const int donor = int(widest - spreads_.begin());
    palette_.Set(empty, ToUnits(clusters_[size_t(donor)].second.color));
    return donor;
  }

 private:
  const Clusters& clusters_;
  Palette& palette_;
  std::vector<double> spreads_;
};

struct Movement {
  double mean = 0;  // in levels, over all entries
  bool refilled = false;
};

Movement MoveEntries(const Clusters& clusters, Palette& palette) {
  Movement movement;
  std::optional<Refill> refill;
  std::vector<bool> gave_away(clusters.size());
  for (int i = 0; i < palette.pinned_begin; ++i) {
    const Cluster& cluster = clusters[size_t(i)];
    if (cluster.weight == 0) {
      if (!refill) refill.emplace(clusters, palette);
      if (const std::optional<int> donor = refill->MoveToWidest(i)) {
        gave_away[size_t(*donor)] = movement.refilled = true;
      }
    } else if (!gave_away[size_t(i)]) {
      const auto mean = [&](uint64_t sum) { return double(sum) / double(cluster.weight); };
      const double red = mean(cluster.red), green = mean(cluster.green), blue = mean(cluster.blue);
      const Color32 before = palette.Get(i);
      const auto moved = [](double now, int16_t unit) { return now - double(unit) / kUnits; };
      movement.mean += std::hypot(moved(red, before.red), moved(green, before.green), moved(blue, before.blue));
      palette.Set(i, {int16_t(red * kUnits), int16_t(green * kUnits), int16_t(blue * kUnits)});
    }
  }
  movement.mean /= palette.count;
  return movement;
}

// Returns the weight that each entry attracted last.
template <bool weighted>
Clusters Refine(const std::vector<ColorCount>& samples, Palette& palette, LProgressScope* progress) {
  for (int pass = 1;; ++pass) {
    Clusters clusters = Assign<weighted>(samples, palette);
    const Movement movement = MoveEntries(clusters, palette);
    if (progress) progress->SetProgress(pass < 5 ? pass * 0.14 : (progress->GetProgress() + 1) / 2);
    if (pass == kMaxPasses || (!movement.refilled && movement.mean <= kRest)) return clusters;
  }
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
  const Clusters clusters =
      weighted ? Refine<true>(samples, palette, progress) : Refine<false>(samples, palette, progress);

  ColorTable refined = table;  // with its transparent entry
  for (int i = 0; i < palette.count; ++i) {
    const Color32 color = palette.Get(i);
    const auto round = [](int16_t units) { return uint8_t((units + kUnits / 2) / kUnits); };
    refined.SetColor(i, {round(color.blue), round(color.green), round(color.red), 255});
    refined.SetWeight(i, clusters[size_t(i)].weight);
  }
  if (progress) progress->SetProgress(1);
  return refined;
}

}  // namespace JQM
