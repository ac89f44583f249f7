/*
 * Blurs narrowly with a table of whole-number weights. MakeGaussianWeights computes a table and
 * hands it back, SetSeparableWeights stores one in the context, and the passes read it from there,
 * so the context must be filled first. Both directions share WeighRows and differ only in the step
 * to the next neighbour: one sample, or the source's stride.
 */
#include "imaging/filters/kernels/blurs/gaussian_weights.h"

#include <numeric>
#include <type_traits>

#include "foundation/exceptions.h"
#include "imaging/effects/gaussian_blur.h"

namespace FilterSuite {
namespace {

template <class Sample>
void WeighRows(KernelArea<Sample> area, ptrdiff_t neighbour, std::span<const uint16_t> weights) {
  if (area.IsEmpty()) return;
  if constexpr (sizeof(Sample) == 1) {
    for (int32_t y = 0; y < area.rows; ++y) {
      WeighNeighbours(area.source.Row(y), area.destination.Row(y), area.columns, neighbour, weights);
    }
  } else {
    constexpr bool kIsFloat = std::is_same_v<Sample, float>;
    using Sum = std::conditional_t<kIsFloat, float, uint32_t>;
    std::vector<Sum> sums;
    for (int32_t y = 0; y < area.rows; ++y) {
      // Integers start from half the total so that the cut division rounds to nearest: 400 becomes
      // 528 / 256 = 2.
      sums.assign(size_t(area.columns), kIsFloat ? 0 : kWeightTotal / 2);
      for (ptrdiff_t k = 0; k < std::ssize(weights); ++k) {
        // The middle weight falls on the pixel itself; five weights read from two neighbours
        // before it to two after.
        const Sample* from = area.source.Row(y) + (k - std::ssize(weights) / 2) * neighbour;
        const Sum weight = weights[size_t(k)];
        for (size_t x = 0; x < sums.size(); ++x) sums[x] += weight * from[x];
      }
      std::ranges::transform(sums, area.destination.Row(y), [](Sum sum) { return Sample(sum / kWeightTotal); });
    }
  }
}

}  // namespace

void GetWeightLimits(int16_t& count, int32_t& total) {
  count = kMaxWeights;
  total = kWeightTotal;
}

std::vector<uint16_t> MakeGaussianWeights(int32_t radius) {
  if (radius <= 0) return {kWeightTotal};
  // Five deviations to each side: 1.0 gives (10 + 1) / 2 = 5.
  const auto half = int32_t(std::min<int64_t>(((radius * int64_t{10} >> 16) + 1) / 2, kMaxWeights / 2));
  const auto bell = [step = 65536.0 / radius](double distance) {
    return std::exp(-0.5 * (distance * step) * (distance * step));
  };
  // The mean of the curve at both ends of a pixel; for the middle one, of its outer half.
  std::vector<double> curve;
  for (int32_t k = -half; k <= half; ++k) {
    curve.push_back((bell(std::max(std::abs(k) - 0.5, 0.0)) + bell(std::abs(k) + 0.5)) / 2);
  }
  const double sum = std::accumulate(curve.begin(), curve.end(), 0.0);

  std::vector<uint16_t> weights;
  for (size_t k = 0; k < curve.size(); ++k) {
    const auto weight = uint16_t(kWeightTotal * curve[k] / sum);
    // The curve falls from the middle outwards, so zeros stand only at the ends and in pairs;
    // dropping them keeps the symmetry.
    if (weight != 0 || k == size_t(half)) weights.push_back(weight);
  }
  // The middle takes what cutting has lost. For a deviation of 1.0 it grows from 93 to 96, and the
  // table is 2, 18, 60, 96, 60, 18, 2.
  weights[weights.size() / 2] += uint16_t(kWeightTotal - std::accumulate(weights.begin(), weights.end(), 0));
  return weights;
}

void SetSeparableWeights(FilterContext& context, const uint32_t* weights, int32_t radius) {
  if (radius < 0 || radius > kMaxWeights / 2) NanoTrellis::ThrowAssertionFailed();
  context.weights.assign(weights, weights + 2 * radius + 1);
}

template <class Sample>
void HorizontalWeightedPass(KernelArea<Sample> area, const FilterContext& context) {
  WeighRows(area, 1, context.weights);
}

template <class Sample>
void VerticalWeightedPass(KernelArea<Sample> area, const FilterContext& context) {
  WeighRows(area, StrideOf(area.source), context.weights);
}

template <class Sample>
void SeparableWeightedBlur(KernelArea<Sample> area, const FilterContext& context) {
  if (area.IsEmpty()) return;
  const auto reach = int32_t(context.weights.size() / 2);
  // The column pass reads `reach` rows above and below the area, so the row pass must make those
  // too.
  const int32_t rows = area.rows + 2 * reach;
  ScratchPlane<Sample> across(rows, area.columns);
  HorizontalWeightedPass<Sample>({Moved(area.source, -reach, 0), across.Rows(), rows, area.columns}, context);
  area.source = Moved(across.Source(), reach, 0);
  VerticalWeightedPass(area, context);
}

int32_t FindWeightShift(int32_t weight) {
  // A weight of 256 gives 15, as 65280 << 15 still fits and << 16 doesn't.
  int32_t shift = 23;
  while (shift >= 0 && !std::in_range<int32_t>(int64_t{weight} * kFull8 << shift)) --shift;
  return shift;
}

INSTANTIATE_FOR_ALL_DEPTHS(HorizontalWeightedPass);
INSTANTIATE_FOR_ALL_DEPTHS(VerticalWeightedPass);
INSTANTIATE_FOR_ALL_DEPTHS(SeparableWeightedBlur);

}  // namespace FilterSuite
