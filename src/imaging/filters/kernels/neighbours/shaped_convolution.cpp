/*
 * Computes a weighted mean by summing the whole shape once at the start of a strip, then adding
 * only what changes from pixel to pixel. The constructor prepares both lists of terms that this
 * takes.
 */
#include "imaging/filters/kernels/neighbours/shaped_convolution.h"

#include <type_traits>

namespace FilterSuite {

ShapedKernel::ShapedKernel(PlaneRows<const uint8_t> matrix, int32_t rows, int32_t columns) {
  for (int32_t y = 0; y < rows; ++y) {
    int32_t previous = 0;
    // One column past the matrix, with weight 0, closes a run that reaches its right edge: a row 1
    // 1 1 gives the edges -1 at column 0 and +1 at column 3.
    for (int32_t x = 0; x <= columns; ++x) {
      const int32_t weight = x < columns ? matrix.Row(y)[x] : 0;
      if (weight != 0) weights.push_back({y - rows / 2, x - columns / 2, weight});
      if (weight != previous) edges.push_back({y - rows / 2, x - columns / 2, previous - weight});
      total += weight;
      previous = weight;
    }
  }
}

template <class Sample>
void ShapedKernelConvolution(KernelArea<Sample> area, const FilterContext& context) {
  // The context must have a shape, even for an empty area.
  const ShapedKernel& shape = *context.shape;
  if (area.IsEmpty() || shape.total == 0) return CopyArea(area);
  constexpr bool kIsFloat = std::is_same_v<Sample, float>;
  using Sum = std::conditional_t<kIsFloat, float, int64_t>;
  constexpr int32_t kStripColumns = 512;  // floats drift, so the sum starts afresh now and then

  std::vector<Sum> changes;
  for (int32_t y = 0; y < area.rows; ++y) {
    for (int32_t left = 0; left < area.columns; left += kStripColumns) {
      const auto at = [&](const ShapedKernel::Term& term) {
        return area.source.Row(y + term.row) + left + term.column;
      };
      // Half the divisor rounds integers to the nearest; floats need none.
      Sum sum = kIsFloat ? 0 : Sum(shape.total / 2);
      for (const auto& term : shape.weights) sum += Sum(term.weight) * *at(term);

      changes.assign(size_t(std::min(kStripColumns, area.columns - left)), 0);
      for (const auto& edge : shape.edges) {
        const Sample* samples = at(edge);
        // The first change stays 0, as the sum already belongs to that pixel.
        for (size_t x = 1; x < changes.size(); ++x) changes[x] += Sum(edge.weight) * samples[x - 1];
      }
      std::ranges::transform(changes, area.destination.Row(y) + left,
                             [&](Sum change) { return Sample((sum += change) / Sum(shape.total)); });
    }
  }
}

INSTANTIATE_FOR_ALL_DEPTHS(ShapedKernelConvolution);

}  // namespace FilterSuite
