// What the tone procedures share: two tone curves, each of which acts as far as a mask of its own says.
#pragma once

#include <array>

#include "imaging/filters/kernels/kernel_area.h"
#include "imaging/suites/sample_depth.h"

namespace FilterSuite {

// x / 255 for either sign; above 65662 it may come out one too low.
constexpr int64_t Div255Signed(int64_t x) { return (x + 128 + ((x + 128) >> 8)) >> 8; }

// x / 255 or x / 32768, rounded.
template <class Sample>
constexpr int64_t DivideByFull(int64_t x) {
  return sizeof(Sample) == 1 ? Div255Signed(x) : (x + kFull16 / 2) >> 15;
}

template <class Sample>
struct MaskedTone {
  PlaneRows<const Sample> mask;
  double amount;           // 0 to 1
  const uint8_t* weights;  // by the mask's level in 8 bits
  const Sample* curve;     // an entry for each level
};
template <class Sample>
using MaskedTones = std::array<MaskedTone<Sample>, 2>;

template <class Sample>
class ToneBlend {
 public:
  explicit ToneBlend(const MaskedTones<Sample>& tones)
      : tones_(tones), amounts_{ToByte(tones[0].amount), ToByte(tones[1].amount)} {}

  // May pass full scale, where the two weights add up to more than 1.
  int32_t MaskedToneOfValue(int32_t value, int32_t row, int32_t column) const {
    value = std::min<int32_t>(value, kFullScale<Sample>);
    int32_t sum = 0, rest = kFull8;
    for (size_t i = 0; i < 2; ++i) {
      const MaskedTone<Sample>& tone = tones_[i];
      const int32_t weight = Mul8(tone.weights[SampleDepth<Sample>::To8(tone.mask.Row(row)[column])], amounts_[i]);
      sum += tone.curve[value] * weight;
      rest -= weight;
    }
    return int32_t(Div255Signed(sum + value * std::max(rest, 0)));
  }

 private:
  static uint8_t ToByte(double amount) { return uint8_t(TruncateTo<int32_t>(amount * kFull8 + 0.5)); }

  MaskedTones<Sample> tones_;
  std::array<uint8_t, 2> amounts_;
};

template <class Sample>
using ThreePlanes = std::array<PlaneRows<Sample>, 3>;
using WideColour = std::array<int64_t, 3>;

// The colour's luminance, as far as the range goes.
inline int64_t GetAnchor(const WideColour& colour, int64_t limit) {
  return std::clamp<int64_t>((4915 * colour[0] + 9667 * colour[1] + 1802 * colour[2] + 8192) >> 14, 0, limit);
}

// Moves a colour straight towards the grey `anchor` until all its channels lie within 0 and the limit.
void PullIntoGamut(int64_t anchor, WideColour& colour, int64_t limit);

}  // namespace FilterSuite
