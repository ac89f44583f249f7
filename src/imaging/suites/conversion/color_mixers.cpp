/*
 * Mixes the planes of each pixel by curves or matrices. Every public function hands
 * MapPlanarPixels a functor that takes one pixel as an array and returns a new one. Selective
 * first asks WeighRanges how much the pixel belongs to five of the nine ranges, then averages
 * their curves by those weights. The integer mixers share MakeMixer, which works in fixed point
 * and clips, while the float one leaves its sums as they are.
 */
#include <algorithm>

#include "imaging/suites/conversion/adjustment_kernels.h"
#include "imaging/suites/conversion/planar_pixels.h"
#include "imaging/suites/instantiate.h"
#include "imaging/suites/sample_depth.h"

namespace ConversionSuite {
namespace {

// The order is part of the interface: a range's number times 4 is the place of its first curve
// among the 36.
enum Range { kRed, kYellow, kGreen, kCyan, kBlue, kMagenta, kWhites, kNeutrals, kBlacks };

struct RangeWeight {
  Range range;
  int32_t weight;
};

// The weights add up to full scale.
template <class Sample, size_t kPlanes>
std::array<RangeWeight, 5> WeighRanges(const std::array<Sample, kPlanes>& pixel) {
  using Depth = SampleDepth<Sample>;
  // Samples above full scale would make the weight of the neutrals negative, so they are cut off
  // first.
  const Sample r = Depth::Clamp(pixel[0]), g = Depth::Clamp(pixel[1]), b = Depth::Clamp(pixel[2]);
  const Range primary = r >= g && r >= b ? kRed : g >= b ? kGreen : kBlue;
  // The primary is the range of the largest channel, the secondary that of the two channels other
  // than the smallest. Where channels tie, the doubtful range gets a weight of 0, so it doesn't
  // matter which one is picked.
  const Range secondary = g >= b ? (r < b ? kCyan : kYellow) : (r < g ? kCyan : kMagenta);

  // A fourth plane scales all three channels alike, which keeps their order and so the ranges
  // chosen above. At 0 it brings them all to 0, and the whole weight goes to the blacks.
  const auto darkened = [&](int sample) -> int32_t {
    return kPlanes == 4 ? Depth::Mul(Sample(sample), Depth::Clamp(pixel.back())) : sample;
  };
  const int largest = std::max({r, g, b}), smallest = std::min({r, g, b});
  const int32_t max = darkened(largest), mid = darkened(r + g + b - largest - smallest), min = darkened(smallest);
  const int32_t whites = std::max(0, 2 * min - Depth::kFull), blacks = std::max(0, Depth::kFull - 2 * max);
  // What is left goes to the neutrals. Whites and blacks can't both be above 0, so this never gets
  // negative. For the bytes 200, 100, 50: red 100, yellow 50, whites 0, blacks 0 and neutrals 255
  // - 150 = 105, together 255.
  const int32_t neutrals = Depth::kFull - (max - min) - whites - blacks;
  return {{{primary, max - mid}, {secondary, mid - min}, {kWhites, whites}, {kNeutrals, neutrals}, {kBlacks, blacks}}};
}

template <class Sample>
struct Selective {
  // All five curves of a pixel are read, even at a weight of 0, so none of them may be missing.
  // With three planes, each fourth pointer is left alone.
  const Sample* const* curves;

  template <size_t kPlanes>
  std::array<Sample, kPlanes> operator()(const std::array<Sample, kPlanes>& pixel) const {
    constexpr uint32_t kFull = SampleDepth<Sample>::kFull;
    const auto weights = WeighRanges(pixel);
    std::array<Sample, kPlanes> results;
    for (size_t k = 0; k < kPlanes; ++k) {
      // Starts at half the divisor to round. As the weights add up to full scale, the sum stays
      // near full scale squared and fits 32 bits.
      uint32_t sum = kFull / 2;
      for (const auto [range, weight] : weights)
        sum += uint32_t(weight) * ReadCurve(curves[4 * size_t{range} + k], pixel[k]);
      results[k] = Sample(sum / kFull);
    }
    return results;
  }
};

template <class Sample, size_t kPlanes>
auto MakeMixer(const int16_t* entries) {
  std::array<int16_t, 5 * kPlanes> matrix;
  std::copy_n(entries, matrix.size(), matrix.begin());
  // The mixer owns a copy of the factors and doesn't depend on the caller's array.
  return [matrix](const std::array<Sample, kPlanes>& pixel) {
    using Sum = std::conditional_t<sizeof(Sample) == 1, int32_t, int64_t>;
    // For bytes a product is at most 32768 * 255, and five of them fit 32 bits. With 16-bit
    // samples a few large factors would overflow that, hence the wider sum.
    constexpr Sum kFull = SampleDepth<Sample>::kFull;
    const auto amount = [](Sum sample) { return kPlanes == 4 ? kFull - sample : sample; };  // four planes are inks
    std::array<Sample, kPlanes> results;
    for (size_t j = 0; j < kPlanes; ++j) {
      // The 512 rounds the shift by 10 below: a factor of 512 on a sample of 101 gives (51712 +
      // 512) >> 10 = 51.
      Sum sum = matrix[5 * j + 4] * kFull + 512;
      // With three planes this skips the fourth factor of each row, which still takes up its place
      // in the matrix.
      for (size_t k = 0; k < kPlanes; ++k) sum += matrix[5 * j + k] * amount(pixel[k]);
      results[j] = Sample(amount(std::clamp<Sum>(sum >> 10, 0, kFull)));
    }
    return results;
  };
}

}  // namespace

template <class Sample>
void SelectiveColor(const Sample* in0, const Sample* in1, const Sample* in2, const Sample* in3, Sample* out0,
                    Sample* out1, Sample* out2, Sample* out3, const Sample* const curves[36], int32_t rows,
                    int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  const auto run = [&](auto in, auto out) {
    MapPlanarPixels(in, out, rows, columns, source_row_bytes, destination_row_bytes, Selective<Sample>{curves});
  };
  // Without a fourth input the fourth output is not touched, whatever it is.
  if (in3 == nullptr) return run(std::array{in0, in1, in2}, std::array{out0, out1, out2});
  run(std::array{in0, in1, in2, in3}, std::array{out0, out1, out2, out3});
}

template <class Sample>
void ChannelMixer(const Sample* in0, const Sample* in1, const Sample* in2, Sample* out0, Sample* out1, Sample* out2,
                  const int16_t matrix[15], int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                  ptrdiff_t destination_row_bytes) {
  MapPlanarPixels(std::array{in0, in1, in2}, std::array{out0, out1, out2}, rows, columns, source_row_bytes,
                  destination_row_bytes, MakeMixer<Sample, 3>(matrix));
}

template <class Sample>
void ChannelMixerCMYK(const Sample* in0, const Sample* in1, const Sample* in2, const Sample* in3, Sample* out0,
                      Sample* out1, Sample* out2, Sample* out3, const int16_t matrix[20], int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) {
  MapPlanarPixels(std::array{in0, in1, in2, in3}, std::array{out0, out1, out2, out3}, rows, columns, source_row_bytes,
                  destination_row_bytes, MakeMixer<Sample, 4>(matrix));
}

// The header only declares these templates, so callers link to the instances made here.
INSTANTIATE_FOR_INTEGERS(SelectiveColor);
INSTANTIATE_FOR_INTEGERS(ChannelMixer);
INSTANTIATE_FOR_INTEGERS(ChannelMixerCMYK);

void ColorMatrixFloat(const float* in0, const float* in1, const float* in2, float* out0, float* out1, float* out2,
                      const int16_t matrix[15], int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t destination_row_bytes) {
  const auto mix = [matrix](const std::array<float, 3>& p) {
    const auto by = [&p](const int16_t* m) {
      // The fourth factor is skipped here as well. The constant has its own scale: 1024 adds 0.5,
      // though as a factor it stands for 1.
      return (m[0] * p[0] + m[1] * p[1] + m[2] * p[2]) / 1024 + m[4] / 2048.0f;
    };
    return std::array{by(matrix), by(matrix + 5), by(matrix + 10)};
  };
  MapPlanarPixels(std::array{in0, in1, in2}, std::array{out0, out1, out2}, rows, columns, source_row_bytes,
                  destination_row_bytes, mix);
}

}  // namespace ConversionSuite
