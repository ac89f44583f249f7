// A convolution as a list of the pixels that count: (sum of weight * pixel) / scale + offset.
#pragma once

#include <vector>

#include "imaging/filters/kernels/filter_context.h"

class TConvolutionKernel {
 public:
  struct Tap {
    int16_t row;
    int16_t column;
    int16_t weight;

    bool operator==(const Tap&) const = default;
  };

  // The scale must not be 0; the offset is in levels of 8 bits at every depth.
  TConvolutionKernel(int16_t scale, int16_t offset);

  void AddTap(int16_t row, int16_t column, int16_t weight);  // unless its weight is 0

  const std::vector<Tap>& GetTaps() const { return taps_; }
  int16_t GetScale() const { return scale_; }
  int16_t GetOffset() const { return offset_; }
  VRect GetExtent() const;  // the least and the greatest row and column of a tap, and of the pixel itself

 private:
  std::vector<Tap> taps_;
  int16_t scale_;
  int16_t offset_;
};

namespace FilterSuite {

// The reach is the kernel's extent. Nothing is written for a kernel without taps. 8 bits, 16 bits and float.
template <class Sample>
void TapListConvolution(KernelArea<Sample> area, const FilterContext& context);

}  // namespace FilterSuite
