// A blur that leaves edges sharp: the more a pixel of the window differs from its centre, the less it counts.
#pragma once

#include <vector>

#include "imaging/filters/kernels/filter_context.h"

namespace FilterSuite {

// The weights fall in a straight line from 1 to 0 at two and a half times the threshold, which is in levels of 8 bits.
class IntensityWeights {
 public:
  explicit IntensityWeights(int32_t threshold, bool is_for_16_bits = false);

  int32_t GetThreshold() const { return threshold_; }
  float Get(int32_t difference) const { return weights_[size_t(std::abs(difference))]; }

 private:
  int32_t threshold_;
  std::vector<float> weights_;
};

// Works over a square of the context's radius; the result is cut, not rounded. A threshold of 0 copies. 8 bits, 16 bits
// and float.
template <class Sample>
void IntensityWeightedBlur(KernelArea<Sample> area, const FilterContext& context);

}  // namespace FilterSuite
