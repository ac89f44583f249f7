#include "imaging/pixels/scaling/axis_taps.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "foundation/rounding.h"
#include "imaging/geometry/resample_kernel.h"

namespace {

constexpr double kReductionLimit = 0.917;

// Rounds weights so that they add up to one exactly: a plain area keeps its value at every scale. What rounding leaves
// over goes to the largest weight, or in equal parts to the two in the middle, which keeps mirrored pictures mirrored.
void StoreWeights(std::span<const double> raw, std::span<int16_t> weights) {
  const double sum = std::accumulate(raw.begin(), raw.end(), 0.0);
  int32_t rest = AxisTaps::kWeightOne;
  for (size_t i = 0; i < raw.size(); ++i) {
    weights[i] = int16_t(RoundToLong(raw[i] * AxisTaps::kWeightOne / sum));
    rest -= weights[i];
  }
  const auto largest = std::max_element(weights.begin(), weights.end());
  const bool has_twin = largest + 1 != weights.end() && largest[1] == *largest;
  if (has_twin) largest[1] = int16_t(largest[1] + rest / 2);
  *largest = int16_t(*largest + rest - (has_twin ? rest / 2 : 0));
}

// Looks between the neighbours of each position, which is rounded to one of `phases` steps from sample to sample.
AxisTaps MakePhaseTaps(int32_t low, int32_t high, int32_t target_count, bool bicubic) {
  const int phases = bicubic ? 128 : 32;
  const int64_t span = int64_t{high} - low;
  AxisTaps taps;
  taps.count = bicubic ? 4 : 2;
  taps.weights.resize(size_t(target_count) * size_t(taps.count));
  for (int32_t i = 0; i < target_count; ++i) {
    const double position = (i + 0.5) * double(span) / target_count - 0.5;
    const int64_t step = std::clamp<int64_t>(RoundTo<int64_t>(position * phases), 0, (span - 1) * phases);
    const double fraction = double(step % phases) / phases;
    taps.first.push_back(int32_t(low + step / phases) - (bicubic ? 1 : 0));
    const std::span weights = std::span(taps.weights).subspan(size_t(i) * size_t(taps.count), size_t(taps.count));
    if (bicubic) {
      std::ranges::copy(MakeCubicWeights(fraction), weights.begin());
    } else {
      StoreWeights(std::array{1 - fraction, fraction}, weights);
    }
  }
  return taps;
}

// Stretches the cubic over the samples that become one.
AxisTaps MakeReductionTaps(int32_t low, int32_t high, int32_t target_count) {
  const double reduction = (double(high) - low) / target_count;
  const double radius = 2 * reduction;
  AxisTaps taps;
  taps.count = int(std::min(std::floor(2 * radius) + 1, double(high) - low));
  taps.weights.resize(size_t(target_count) * size_t(taps.count));
  std::vector<double> raw(static_cast<size_t>(taps.count));
  for (int32_t i = 0; i < target_count; ++i) {
    const double center = low + reduction * (i + 0.5) - 0.5;
    const int32_t first = std::max(low, int32_t(std::ceil(center - radius)));
    const int32_t end = std::min(high, int32_t(std::floor(center + radius)) + 1);
    const size_t count = std::min(raw.size(), size_t(end - first));
    for (size_t k = 0; k < count; ++k) raw[k] = CubicKernel((first + double(k) - center) / reduction);
    // Near the end of the span a sample has fewer taps; the rest of its row lies before them, so that nothing behind
    // the span is read.
    const size_t unused = raw.size() - count;
    taps.first.push_back(first - int32_t(unused));
    StoreWeights(std::span(raw).first(count), std::span(taps.weights).subspan(size_t(i) * raw.size() + unused, count));
  }
  return taps;
}

}  // namespace

std::array<int16_t, 4> MakeCubicWeights(double fraction) {
  const double raw[] = {CubicKernel(1 + fraction), CubicKernel(fraction), CubicKernel(1 - fraction),
                        CubicKernel(2 - fraction)};
  std::array<int16_t, 4> weights;
  StoreWeights(raw, weights);
  return weights;
}

AxisTaps MakeAxisTaps(int32_t low, int32_t high, int32_t target_count, bool bicubic) {
  const double scale = double(target_count) / (double(high) - low);
  return scale >= kReductionLimit ? MakePhaseTaps(low, high, target_count, bicubic)
                                  : MakeReductionTaps(low, high, target_count);
}
