/*
 * Makes a palette from a histogram, either by taking over each colour or by clustering them. For
 * an adaptive palette, SplitBoxes cuts the colour cube into boxes whose means are the first
 * guesses, RefinePalette moves these until they settle, and JoinPalette puts them in order behind
 * the pinned colours. The pinned ones stand first in the list throughout and take their share of
 * the samples, but never move. Both makers build the result apart and assign it last, so `pinned`
 * and `palette` may be one object.
 */
#include <algorithm>
#include <cmath>
#include <functional>
#include <span>
#include <utility>

#include "imaging/suites/conversion/indexed_color.h"
#include "imaging/suites/core_suite.h"

namespace IndexedColor {
namespace {

// Ties depend on the single precision.
using Point = std::array<float, 3>;

Point ToPoint(const Color& color) { return {float(color[0]), float(color[1]), float(color[2])}; }

float Distance(const Point& a, const Point& b, bool weighted = false) {
  const float red = a[0] - b[0], green = a[1] - b[1], blue = a[2] - b[2];
  return weighted ? 3 * red * red + 6 * green * green + 2 * blue * blue : red * red + green * green + blue * blue;
}

struct Sample {
  Color color{};
  uint64_t count = 0;
};

struct ColorSum {
  std::array<uint64_t, 3> sums{};
  uint64_t count = 0;

  void Add(const Sample& sample) {
    for (size_t k = 0; k < 3; ++k) sums[k] += sample.count * uint64_t(sample.color[k]);
    count += sample.count;
  }

  Point GetMean() const {
    const auto mean = [this](uint64_t sum) { return count == 0 ? 0 : float(double(sum) / double(count)); };
    return {mean(sums[0]), mean(sums[1]), mean(sums[2])};
  }
};

// --- The first guess: the fullest box of the colour cube is split, again and again

struct Box {
  Color low{};
  Color high{255, 255, 255};  // included
  std::span<Sample> samples;
  ColorSum sum{};

  int32_t Length(size_t axis) const { return high[axis] - low[axis]; }
  // As `high` is included, this asks for at least three values in each channel, even though a
  // split may halve just one of them.
  bool CanSplit() const { return std::min({Length(0), Length(1), Length(2)}) > 1; }
  size_t LongestAxis() const {
    return Length(2) >= std::max(Length(1), Length(0)) ? 2 : Length(1) >= Length(0) ? 1 : 0;
  }
};

// Halves the box along each of the axes, the first of which counts most in the order of the parts; empty ones are left
// out.
void Split(Box box, std::span<const size_t> axes, std::vector<Box>& parts) {
  if (axes.empty()) {
    box.sum = {};
    for (const Sample& sample : box.samples) box.sum.Add(sample);
    if (box.sum.count != 0) parts.push_back(box);
    return;
  }
  const size_t axis = axes.front();
  const int32_t middle = (box.low[axis] + box.high[axis]) / 2;
  const auto cut =
      std::partition(box.samples.begin(), box.samples.end(), [=](const Sample& s) { return s.color[axis] <= middle; });
  Box lower = box, upper = box;
  lower.high[axis] = middle;
  lower.samples = {box.samples.begin(), cut};
  upper.low[axis] = middle + 1;
  upper.samples = {cut, box.samples.end()};
  Split(lower, axes.subspan(1), parts);
  Split(upper, axes.subspan(1), parts);
}

// The means of up to `wanted` boxes, the fullest first.
std::vector<Point> SplitBoxes(std::vector<Sample> samples, int32_t wanted) {
  constexpr size_t kAllAxes[] = {2, 1, 0};
  std::vector<Box> boxes;
  // Without axes this only sums up the whole cube. If there are no samples, it leaves no box, and
  // the result is empty.
  Split({.samples = samples}, {}, boxes);
  while (!boxes.empty() && std::ssize(boxes) < wanted) {
    const auto fullest =
        std::ranges::max_element(boxes, {}, [](const Box& box) { return box.CanSplit() ? box.sum.count : 0; });
    if (!fullest->CanSplit()) break;
    const size_t longest[] = {fullest->LongestAxis()};
    std::vector<Box> parts;
    // Halving all three axes turns one box into as many as eight, so it is done only while these
    // surely fit. With 16 wanted, the boxes number 1, 8, 15 and 16 if no part is empty. If just
    // one part holds samples, the number stays the same but the box shrinks, so the loop still
    // ends.
    Split(*fullest, std::ssize(boxes) + 8 <= wanted ? std::span<const size_t>(kAllAxes) : longest, parts);
    // The parts take the place of their box, since place decides between equal counts, both in the
    // search above and in the stable sort below.
    boxes.insert(boxes.erase(fullest), parts.begin(), parts.end());
  }

  std::ranges::stable_sort(boxes, std::greater{}, [](const Box& box) { return box.sum.count; });
  std::vector<Point> means;
  for (const Box& box : boxes) means.push_back(box.sum.GetMean());
  return means;
}

// --- Refinement: each colour moves to the mean of the samples that are nearest to it

struct Cluster {
  ColorSum sum;
  double squares = 0;  // of the distances
  double distances = 0;
  std::array<Sample, 2> most_frequent;
  bool was_split = false;

  void Add(const Sample& sample, float squared_distance) {
    sum.Add(sample);
    squares += double(sample.count) * squared_distance;
    distances += double(sample.count) * std::sqrt(squared_distance);
    // A new sample first has to beat the second place and then moves up if it beats the first too.
    // With equal counts, the earlier sample stays ahead.
    if (sample.count > most_frequent[1].count) most_frequent[1] = sample;
    if (sample.count > most_frequent[0].count) std::swap(most_frequent[0], most_frequent[1]);
  }

  double GetSpread() const {
    // Past this test there are two samples with a count, so the division by the count less one is
    // sound.
    if (was_split || most_frequent[1].count == 0) return 0;
    // The variance of the distances, not of the colours: two pixels at distances 1 and 3 give (10
    // - 16 / 2) / 1 = 2, while two at the same distance give 0.
    return (squares - distances * distances / double(sum.count)) / double(sum.count - 1);
  }
};

std::vector<Cluster> Assign(std::span<const Sample> samples, std::span<const Point> colors, bool weighted) {
  std::vector<Cluster> clusters(colors.size());
  for (const Sample& sample : samples) {
    const Point point = ToPoint(sample.color);
    size_t nearest = 0;
    // More than any distance, which is at most 11 * 255 * 255 = 715275 when weighted, so the first
    // colour is always taken. The strict comparison then lets the first of equals win.
    float least = 1e8f;
    for (size_t i = 0; i < colors.size(); ++i) {
      if (const float distance = Distance(point, colors[i], weighted); distance < least) least = distance, nearest = i;
    }
    clusters[nearest].Add(sample, least);
  }
  return clusters;
}

// Gives a colour without samples a part of the widest cluster, if there is one.
bool Reseed(Point& unused, std::vector<Cluster>& clusters, std::span<Point> colors, size_t pinned) {
  const auto widest = std::ranges::max_element(clusters, {}, &Cluster::GetSpread);
  if (widest->GetSpread() <= 0) return false;
  // Keeps the cluster from being split twice in one round, and RefinePalette from moving its
  // colour to the old mean.
  widest->was_split = true;
  const auto index = size_t(widest - clusters.begin());
  const Point first = ToPoint(widest->most_frequent[0].color), second = ToPoint(widest->most_frequent[1].color);
  if (index >= pinned) colors[index] = first;
  // A free cluster gives its own colour the most frequent sample and the unused colour the second.
  // A pinned colour can't move, so there the unused one gets whichever of the two is farther from
  // it.
  unused = index < pinned && Distance(first, colors[index]) >= Distance(second, colors[index]) ? first : second;
  return true;
}

void RefinePalette(std::span<const Sample> samples, std::span<Point> colors, size_t pinned, bool weighted) {
  constexpr int kMostRounds = 200;  // seeding anew can go round in circles
  constexpr double kSettledMovement = 0.0625;
  for (int round = 0; round < kMostRounds && colors.size() > pinned; ++round) {
    CoreSuite::CheckAbort();
    std::vector<Cluster> clusters = Assign(samples, colors, weighted);
    bool was_reseeded = false;
    double movement = 0;
    for (size_t i = pinned; i < colors.size(); ++i) {
      if (clusters[i].sum.count == 0) {
        // Each colour without samples gets its try, even after an earlier one succeeded. If no
        // cluster has any spread left, the colour stays as it is and doesn't hold up the end.
        was_reseeded |= Reseed(colors[i], clusters, colors, pinned);
      } else if (!clusters[i].was_split) {
        const Point mean = clusters[i].sum.GetMean();
        movement += std::sqrt(Distance(std::exchange(colors[i], mean), mean));
      }
    }
    // Settled means that the free colours moved by a sixteenth of a level or less on average. A
    // round that seeded anew never counts as settled, because its new colours have yet to be given
    // samples.
    if (!was_reseeded && movement / double(colors.size() - pinned) <= kSettledMovement) return;
  }
}

// --- Order

// The high bytes of hue, saturation and brightness in 16 bits.
std::array<int32_t, 3> HSBKey(const Color& color) {
  const auto [min, max] = std::ranges::minmax(color);
  if (min == max) return {0, 0, max};
  const double range = max - min;
  const double r = (max - color[0]) / range, g = (max - color[1]) / range, b = (max - color[2]) / range;
  // Hue runs from 0 to 6, with red at 0, green at 2 and blue at 4. Magenta gives -1, which wraps
  // to 5 and makes a high byte of 213.
  const double sextants = color[0] == max ? b - g : color[1] == max ? 2 + r - b : 4 + g - r;
  const auto high_byte = [](double unit) { return int32_t(unit * 65535) >> 8; };
  return {high_byte((sextants < 0 ? sextants + 6 : sextants) / 6), high_byte(range / max), max};
}

IndexedPalette JoinPalette(const IndexedPalette& pinned, std::vector<Color> others) {
  // Of two colours with one key, the later comes first.
  std::ranges::reverse(others);
  std::ranges::stable_sort(others, std::greater{}, HSBKey);
  IndexedPalette palette;
  for (int32_t i = 0; i < pinned.count; ++i) palette.Append(pinned[i]);
  for (const Color& color : others) palette.Append(color);
  return palette;
}

std::vector<Sample> GetSamples(const ColorHistogram& histogram) {
  std::vector<Sample> samples;
  for (const ColorHistogramRecord& record : histogram.records) {
    // The bounds have no count and would otherwise bring in colours that no pixel has.
    if (record.count != 0) samples.push_back({histogram.GetCenter(record), record.count});
  }
  return samples;
}

}  // namespace

bool IndexedPalette::HoldsAmongFirst(int32_t entries, const Color& color) const {
  for (int32_t i = 0; i < entries; ++i) {
    if ((*this)[i] == color) return true;
  }
  return false;
}

void IndexedPalette::Append(const Color& color) {
  const auto index = size_t(count++);
  // The checked access throws when the palette is full, before any channel is written.
  red.at(index) = uint8_t(color[0]);
  green[index] = uint8_t(color[1]);
  blue[index] = uint8_t(color[2]);
}

void MakeExactPalette(const ColorHistogram& histogram, const IndexedPalette& pinned, IndexedPalette& palette) {
  constexpr size_t kMostRecords = IndexedPalette::kMaxCount + 2;  // with both bounds
  const IndexedPalette failed{.count = -1};
  // Above level 0 colours have been merged, so the exact ones are no longer known.
  if (histogram.level != 0 || histogram.records.size() > kMostRecords) {
    palette = failed;
    return;
  }
  std::vector<Color> others;
  for (const Sample& sample : GetSamples(histogram)) {
    if (!pinned.HoldsAmongFirst(pinned.count, sample.color)) others.push_back(sample.color);
  }
  // Pinned colours take up room even if no pixel has them. With 256 colours counted and two
  // pinned, the palette fits if both are among those counted, as 2 + 254 entries, but not if
  // neither is.
  const bool fits = std::max(pinned.count, 0) + std::ssize(others) <= IndexedPalette::kMaxCount;
  palette = fits ? JoinPalette(pinned, others) : failed;
}

void MakeAdaptivePalette(const ColorHistogram& histogram, const IndexedPalette& pinned, IndexedPalette& palette,
                         int32_t wanted, bool weighted) {
  std::vector<Point> colors;
  for (int32_t i = 0; i < pinned.count; ++i) colors.push_back(ToPoint(pinned[i]));
  const size_t pinned_count = colors.size();

  // `wanted` includes the pinned colours: 300 wanted with two pinned leave room for 254. If there
  // is no room, the palette is just the pinned colours, all of them.
  if (const int32_t room = std::min(wanted, IndexedPalette::kMaxCount) - int32_t(pinned_count); room > 0) {
    const std::vector<Sample> samples = GetSamples(histogram);
    for (const Point& mean : SplitBoxes(samples, room)) colors.push_back(mean);
    RefinePalette(samples, colors, pinned_count, weighted);
  }

  std::vector<Color> others;
  for (const Point& p : std::span(colors).subspan(pinned_count))
    others.push_back({int32_t(p[0] + 0.5), int32_t(p[1] + 0.5), int32_t(p[2] + 0.5)});
  palette = JoinPalette(pinned, others);
}

}  // namespace IndexedColor
