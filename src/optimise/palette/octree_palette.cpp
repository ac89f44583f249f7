#include "optimise/palette/octree_palette.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>
#include <vector>

#include "foundation/perf_timer.h"

namespace AdaptiveCLUT {
namespace {

using Samples = std::span<ColorCount>;

// A cube of colours and the samples inside it.
struct Box {
  int red = 0;  // the lowest level of each channel
  int green = 0;
  int blue = 0;
  int side = 256;
  Samples samples;
  uint64_t count = 0;
  uint64_t priority = 0;

  bool IsOneColor() const { return side == 1; }
};

// The means of a box, each as the sum of its samples; divide by their count.
struct ChannelSums {
  uint64_t red = 0;
  uint64_t green = 0;
  uint64_t blue = 0;
};

ChannelSums SumChannels(Samples samples) {
  ChannelSums sums;
  for (const auto& [color, count] : samples) {
    sums.red += color.red * count;
    sums.green += color.green * count;
    sums.blue += color.blue * count;
  }
  return sums;
}

// A box is the more urgent to split, the more pixels it holds and the further apart they are; when it is `weighted`
// also the brighter it is.
void Measure(Box& box, bool weighted) {
  box.count = 0;
  for (const ColorCount& sample : box.samples) box.count += sample.count;
  box.priority = 0;
  if (box.count == 0) return;

  const ChannelSums sums = SumChannels(box.samples);
  const double count = double(box.count);
  const double red = double(sums.red) / count, green = double(sums.green) / count, blue = double(sums.blue) / count;
  double deviation = 0;
  for (const auto& [color, weight] : box.samples) {
    const double r = red - color.red, g = green - color.green, b = blue - color.blue;
    deviation += double(weight) * (r * r + g * g + b * b);
  }
  const double half = box.side / 2.0;
  const double brightness = weighted ? 3 * (box.red + half) + 6 * (box.green + half) + 2 * (box.blue + half) : 1;
  box.priority = uint64_t(std::max(std::sqrt(deviation / count) * brightness * count, count));
}

// Boxes by priority, the most urgent at the top. Among equal ones the order is that of the sifting, always the same.
class BoxHeap {
 public:
  bool IsEmpty() const { return boxes_.empty(); }
  int GetCount() const { return int(boxes_.size()); }
  const std::vector<Box>& GetBoxes() const { return boxes_; }
  const Box& GetTop() const { return boxes_.front(); }

  void Push(const Box& box) {
    boxes_.push_back(box);
    for (size_t i = boxes_.size() - 1; i > 0; i = (i - 1) / 2) {
      Box& parent = boxes_[(i - 1) / 2];
      if (parent.priority > boxes_[i].priority) break;
      std::swap(parent, boxes_[i]);
    }
  }

  Box Pop() {
    const Box top = boxes_.front();
    boxes_.front() = boxes_.back();
    boxes_.pop_back();
    for (size_t i = 0, largest = 0;; i = largest) {
      for (size_t child : {2 * i + 1, 2 * i + 2}) {
        if (child < boxes_.size() && boxes_[child].priority > boxes_[largest].priority) largest = child;
      }
      if (largest == i) return top;
      std::swap(boxes_[i], boxes_[largest]);
    }
  }

 private:
  std::vector<Box> boxes_;
};

void SplitTop(BoxHeap& heap, bool weighted) {
  const Box box = heap.Pop();
  const int half = box.side / 2;
  const auto split = [&](Samples samples, uint8_t NativeQuad::*channel, int low) {
    const auto upper = std::partition(samples.begin(), samples.end(),
                                      [&](const ColorCount& sample) { return sample.color.*channel < low + half; });
    return std::array{Samples(samples.begin(), upper), Samples(upper, samples.end())};
  };

  const auto reds = split(box.samples, &NativeQuad::red, box.red);
  for (int r : {0, 1}) {
    const auto greens = split(reds[size_t(r)], &NativeQuad::green, box.green);
    for (int g : {0, 1}) {
      const auto blues = split(greens[size_t(g)], &NativeQuad::blue, box.blue);
      for (int b : {0, 1}) {
        Box child{box.red + r * half, box.green + g * half, box.blue + b * half, half, blues[size_t(b)]};
        Measure(child, weighted);
        if (child.count > 0) heap.Push(child);
      }
    }
  }
}

struct Boxes {
  std::vector<Box> boxes;   // the most important first
  bool all_single = false;  // each holds one colour
};

// Splits until there are more boxes than colours: which of them are worth one is decided afterwards.
Boxes SplitIntoBoxes(Samples samples, int color_count, bool weighted) {
  BoxHeap heap;
  std::vector<Box> finished;
  heap.Push({.samples = samples, .priority = 1});
  while (!heap.IsEmpty() && int(finished.size()) + heap.GetCount() <= color_count) {
    if (heap.GetTop().IsOneColor()) {
      finished.push_back(heap.Pop());
    } else {
      SplitTop(heap, weighted);
    }
  }
  // One colour range that holds most of the picture deserves more than one entry.
  if (heap.GetCount() > 1 && !heap.GetTop().IsOneColor() && heap.GetBoxes()[1].count < heap.GetTop().count / 10) {
    SplitTop(heap, weighted);
  }

  Boxes result{heap.GetBoxes(), heap.IsEmpty()};
  result.boxes.insert(result.boxes.end(), finished.begin(), finished.end());
  std::ranges::stable_sort(result.boxes, std::greater(), &Box::priority);
  return result;
}

// Pinned colours have their entries already, so their pixels don't count.
void TakeOut(const ColorTable& pinned, int precision, std::vector<ColorCount>& samples) {
  const uint32_t mask = GetPrecisionMask(precision);
  const ColorTable::Range range = pinned.GetPinnedRange();
  for (int i = range.begin; i < range.end; ++i) {
    const auto sample = std::ranges::find(samples, pinned.GetColor(i).ToNumber() & mask,
                                          [&](const ColorCount& entry) { return entry.color.ToNumber() & mask; });
    if (sample != samples.end()) sample->count -= std::min(sample->count, pinned.GetWeight(i));
  }
}

// The entry has the matte colour, which shows where transparency doesn't.
ColorCount MakeTransparentEntry(const CHistogram& histogram) {
  const MatteSpec& matte = histogram.GetMatteSpec();
  NativeQuad color = matte.has_matte ? matte.matte_color : NativeQuad{};
  color.alpha = 0;
  return {color, std::max<uint64_t>(1, histogram.GetTransparentCount())};
}

bool HasTransparentPixels(const CHistogram& histogram) {
  return histogram.GetTransparentCount() > 0 ||
         (histogram.GetPartialAlphaCount() > 0 && histogram.GetMatteSpec().has_transparency_dither);
}

}  // namespace

bool NeedsTransparentEntry(const CHistogram& histogram) {
  const TransparencyMode mode = histogram.GetMatteSpec().transparency;
  return mode == TransparencyMode::kRedundantPixels ||
         (mode == TransparencyMode::kTransparent && HasTransparentPixels(histogram));
}

ColorTable GenerateWithOctree(const CHistogram& histogram, int color_count, bool weighted, const ColorTable& pinned) {
  PerfTimer timer("AdaptiveCLUT::GenerateWithOctree");
  std::vector<ColorCount> samples = histogram.GetColors();
  TakeOut(pinned, histogram.GetPrecision(), samples);
  const auto [boxes, all_single] = SplitIntoBoxes(samples, color_count, weighted);

  // Leaving out what repeats the frame before is worth neither one of two colours nor one of a few that all fit: there
  // its entry comes on top.
  constexpr int kFewColors = 32;
  const bool all_count = color_count == 2 || (color_count <= kFewColors && samples.size() == size_t(color_count));
  const bool needs_transparent = NeedsTransparentEntry(histogram);
  const int slots = color_count - (needs_transparent && (!all_count || HasTransparentPixels(histogram)) ? 1 : 0);
  const ColorTable::Range all_pinned = pinned.GetPinnedRange();
  const ColorTable::Range kept{std::max(all_pinned.begin, all_pinned.end - slots), all_pinned.end};
  const int pinned_count = kept.end - kept.begin;
  const auto is_pinned = [&](NativeQuad color) {
    const auto colors = pinned.GetColors().subspan(size_t(kept.begin), size_t(pinned_count));
    return std::ranges::find(colors, color) != colors.end();
  };

  ColorTable table;
  auto box = boxes.begin();
  for (; box != boxes.end() && table.GetCount() < slots - pinned_count; ++box) {
    const ChannelSums sums = SumChannels(box->samples);
    const auto mean = [&](uint64_t sum) { return uint8_t(sum / box->count); };
    const NativeQuad color{mean(sums.blue), mean(sums.green), mean(sums.red), 255};
    if (!is_pinned(color)) table.Append(color, box->count);
  }
  for (int i = kept.begin; i < kept.end; ++i) table.Append(pinned.GetColor(i), pinned.GetWeight(i));
  table.SetPinnedCount(pinned_count);
  if (needs_transparent) {
    const ColorCount entry = MakeTransparentEntry(histogram);
    table.Append(entry.color, entry.count);
  }
  table.SetExact(histogram.GetPrecision() == 1 && all_single && box == boxes.end() && kept.begin == all_pinned.begin);
  return table;
}

}  // namespace AdaptiveCLUT
