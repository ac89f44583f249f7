// A colour of some coverage over a black, white or mid-grey matte, and the way back.
#pragma once

#include <type_traits>

#include "imaging/suites/sample_depth.h"

template <class Sample>
struct MatteFormula {
  using Depth = SampleDepth<Sample>;

  static Sample OverBlack(Sample color, Sample alpha) { return Depth::Mul(color, alpha); }
  static Sample OverGray(Sample color, Sample alpha) { return Depth::Mix(Depth::kHalf, color, alpha); }
  static Sample OverWhite(Sample color, Sample alpha) {
    if constexpr (std::is_floating_point_v<Sample>) {
      if (alpha == 1 || alpha == 0) return alpha == 1 ? color : 1;  // exact, whatever the colour is
    }
    return Depth::kFull - Depth::Mul(Depth::kFull - color, alpha);
  }

  static Sample FromBlack(Sample matted, Sample alpha) { return Depth::Divide(matted, alpha); }
  static Sample FromGray(Sample matted, Sample alpha) { return Unmatte(matted, alpha, Depth::kHalf); }
  static Sample FromWhite(Sample matted, Sample alpha) { return Unmatte(matted, alpha, Depth::kFull); }
};
