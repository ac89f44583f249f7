/*
 * Replaces each pixel by a weighted mean of the square around it, with weights that depend on the
 * difference in level alone. IntensityWeightedBlur picks the way: float and small 16-bit windows
 * visit every pixel of the square, while 8 bits and large windows keep a histogram that slides
 * along the row. Integer depths look weights up in the context's table, and float computes them
 * from its threshold.
 */
#include "imaging/filters/kernels/blurs/intensity_blur.h"

#include <type_traits>

namespace FilterSuite {
namespace {

constexpr double kSpread = 2.5;

template <class Sample>
struct WeightedMean {
  float sum = 0;
  float weight = 0;

  void Add(float value, float its_weight) {
    sum += value * its_weight;
    weight += its_weight;
  }
  // The weight can't be 0 here, because the centre lies in its own window and counts with 1.
  Sample Get() const {
    if constexpr (std::is_same_v<Sample, float>)
      return sum / weight;
    else
      return ClampSample<Sample>(sum / weight);
  }
};

template <class Sample, class Weigh>
void BlurDirectly(KernelArea<Sample> area, int32_t radius, const Weigh& weigh) {
  for (int32_t y = 0; y < area.rows; ++y) {
    for (int32_t x = 0; x < area.columns; ++x) {
      const Sample centre = area.source.Row(y)[x];
      WeightedMean<Sample> mean;
      ForSamples(
          2 * radius + 1, 2 * radius + 1,
          [&](Sample sample) {
            if (const float weight = weigh(centre, sample); weight > 0) mean.Add(sample, weight);
          },
          Moved(area.source, y - radius, x - radius));
      area.destination.Row(y)[x] = mean.Get();
    }
  }
}

template <class Sample>
void BlurByHistogram(KernelArea<Sample> area, int32_t radius, const IntensityWeights& weights) {
  // The counts aren't cleared between rows, so a slide has to take out again every pixel that it
  // has put in.
  std::vector<uint32_t> counts(kFullScale<Sample> + 1);
  for (int32_t y = 0; y < area.rows; ++y) {
    SlideWindow(
        Moved(area.source, y, 0), area.columns, radius, [&](Sample level, uint32_t change) { counts[level] += change; },
        [&](int32_t x) {
          const int32_t centre = std::min(area.source.Row(y)[x], kFullScale<Sample>);
          WeightedMean<Sample> mean;
          for (int32_t level = 0; level <= kFullScale<Sample>; ++level) {
            if (const uint32_t count = counts[size_t(level)])
              mean.Add(float(level), weights.Get(centre - level) * float(count));
          }
          area.destination.Row(y)[x] = mean.Get();
        });
  }
}

}  // namespace

IntensityWeights::IntensityWeights(int32_t threshold, bool is_for_16_bits)
    : threshold_(threshold), weights_(kFull16 + 1) {
  // The difference at which the weight reaches 0. At 8 bits a threshold of 10 gives 25, so a
  // difference of 10 weighs 0.6.
  const double end = kSpread * threshold * (is_for_16_bits ? double(kFull16) / kFull8 : 1);
  // Set apart from the loop, so that a pixel counts for itself even when a threshold of 0 leaves
  // the loop without a step.
  weights_[0] = 1;
  for (size_t difference = 1; difference < weights_.size() && double(difference) < end; ++difference) {
    weights_[difference] = float(1 - double(difference) / end);
  }
}

template <class Sample>
void IntensityWeightedBlur(KernelArea<Sample> area, const FilterContext& context) {
  const IntensityWeights& weights = *context.intensity;
  if (area.IsEmpty() || context.radius < 1 || weights.GetThreshold() < 1) return CopyArea(area);
  constexpr int32_t kDeepHistogramRadius = 50;  // a smaller window has fewer pixels than 16 bits have levels in use
  if constexpr (std::is_same_v<Sample, float>) {
    // Float levels run from 0 to 1, so the slope is per full scale: 10.2 for a threshold of 10.
    // Weights below 0 are dropped in BlurDirectly.
    const auto slope = float(kFull8 / (kSpread * weights.GetThreshold()));
    BlurDirectly(area, context.radius,
                 [=](float centre, float sample) { return 1 - std::abs(centre - sample) * slope; });
  } else if (sizeof(Sample) == 1 || context.radius >= kDeepHistogramRadius) {
    BlurByHistogram(area, context.radius, weights);
  } else {
    BlurDirectly(area, context.radius, [&](int32_t centre, int32_t sample) {
      return weights.Get(std::min(std::abs(centre - sample), kFull16));
    });
  }
}

INSTANTIATE_FOR_ALL_DEPTHS(IntensityWeightedBlur);

}  // namespace FilterSuite
