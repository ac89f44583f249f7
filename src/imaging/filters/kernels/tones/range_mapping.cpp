/*
 * Stretches levels linearly in fixed point, for one plane or for three at once. LinearMap works
 * out its factor and offset once, in floating point, so that a sample costs a multiplication, an
 * addition and a shift. Its results are not clamped, because a colour has to be pulled into range
 * as a whole.
 */
#include "imaging/filters/kernels/tones/range_mapping.h"

namespace FilterSuite {
namespace {

template <class Sample>
class LinearMap {
 public:
  LinearMap(LevelRange input, LevelRange output) {
    const double width = input.high - input.low;
    // A reversed range or a NaN fails this test too and leaves the identity: factor 1, offset 0.
    if (!(width > 0)) return;
    scale_ = ToFixed((output.high - output.low) / width, 1 << 16);
    // Input 64 to 192 over output 0 to 255 gives factor 1.9921875 and offset -127.5; 128 then maps
    // to 127.5, which the shift rounds down to 127.
    offset_ = ToFixed((input.high * output.low - input.low * output.high) / width, 1LL << 31);
  }

  int64_t operator()(Sample sample) const { return (sample * scale_ + offset_) >> kFractionBits; }

 private:
  static constexpr int kFractionBits = sizeof(Sample) == 1 ? 14 : 30;

  // The limits only keep the sum within 64 bits.
  static int64_t ToFixed(double x, double limit) {
    return TruncateTo<int64_t>(std::clamp(x, -limit, limit) * (1 << kFractionBits));
  }

  int64_t scale_ = 1 << kFractionBits;
  int64_t offset_ = 0;
};

}  // namespace

template <class Sample>
void LinearRangeMap(KernelArea<Sample> area, LevelRange input, LevelRange output) {
  MapSamples(area,
             [map = LinearMap<Sample>(input, output)](Sample sample) { return ClampSample<Sample>(map(sample)); });
}

template <class Sample>
void LinearRangeMapRGB(const ThreePlanes<const Sample>& source, const ThreePlanes<Sample>& destination, int32_t rows,
                       int32_t columns, const std::array<LevelRange, 3>& input, LevelRange output) {
  const LinearMap<Sample> map_red(input[0], output), map_green(input[1], output), map_blue(input[2], output);
  ForSamples(
      rows, columns,
      [&](Sample red, Sample green, Sample blue, auto&... results) {
        WideColour colour{map_red(red), map_green(green), map_blue(blue)};
        // Clamping each channel by itself would shift the hue. In 8 bits {0, 300, 0} has the
        // anchor 177 and becomes {66, 255, 66}.
        PullIntoGamut(GetAnchor(colour, kFullScale<Sample>), colour, kFullScale<Sample>);
        size_t channel = 0;
        ((results = ClampSample<Sample>(colour[channel++])), ...);
      },
      source[0], source[1], source[2], destination[0], destination[1], destination[2]);
}

INSTANTIATE_FOR_INTEGERS(LinearRangeMap);
INSTANTIATE_FOR_INTEGERS(LinearRangeMapRGB);

}  // namespace FilterSuite
