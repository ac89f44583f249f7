#include "imaging/effects/gaussian_blur.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <functional>
#include <numeric>

namespace {

// Half of the bell curve by distance from its middle. Each sample is the mean of the curve's values at both ends of the
// pixel's outer half.
template <class Real>
std::vector<Real> SampleBell(Real sigma, int radius) {
  const Real inverse = 1 / sigma;
  std::vector<Real> half(static_cast<size_t>(radius) + 1);
  Real previous = 1;
  for (int k = 0; k <= radius; ++k) {
    const double x = (k + 0.5) * inverse;
    const auto value = static_cast<Real>(std::exp(-0.5 * (x * x)));
    half[k] = (previous + value) * 0.5f;
    previous = value;
  }
  return half;
}

// The middle weight makes up for the rounding of all, and zeros at the ends are dropped.
template <class Weight, class Real>
std::vector<Weight> BuildWeights(Real sigma, Weight total) {
  constexpr Real kMaxRadius = 250;
  if (!(sigma > 0)) return {total};
  const int radius = static_cast<int>(std::min(5 * sigma + 0.5f, kMaxRadius));
  const std::vector<Real> half = SampleBell(sigma, radius);
  const auto sample = [&](int j) { return half[std::abs(j - radius)]; };
  const int taps = 2 * radius + 1;

  Real sum = 0;
  for (int j = 0; j < taps; ++j) sum += sample(j);
  std::vector<Weight> weights(taps);
  for (int j = 0; j < taps; ++j) {
    weights[j] = static_cast<Weight>(std::min<Real>(sample(j) / sum * total, total) + 0.5f);
  }
  weights[radius] += total - std::accumulate(weights.begin(), weights.end(), 0);

  const auto first = std::ranges::find_if(weights, [](Weight weight) { return weight != 0; });
  const auto zeros = first - weights.begin();
  return {first, weights.end() - zeros};
}

}  // namespace

std::vector<uint16_t> BuildGaussianWeights(float sigma) {
  return sigma > 3 ? std::vector<uint16_t>() : BuildWeights<uint16_t>(sigma, 256);
}

std::vector<int32_t> BuildFineGaussianWeights(double sigma) { return BuildWeights<int32_t>(sigma, 1024); }

std::vector<int> PlanBoxPasses(float sigma, bool three_passes) {
  constexpr int kMaxPasses = 15;
  constexpr int kMaxRadius = 127;
  constexpr double kMaxVariance = kMaxPasses * kMaxRadius * (kMaxRadius + 1);
  if (!(sigma > 0)) return {};

  // An average over a radius r has the variance r * (r + 1) / 3.
  int variance = static_cast<int>(std::min(3.0 * sigma * sigma, kMaxVariance));
  int aimed = three_passes ? 3 : 5;
  std::vector<int> radii;
  while (radii.size() < kMaxPasses && variance > 0) {
    const int share = aimed > 1 ? variance / aimed : variance;
    int radius = 0;
    while (radius < kMaxRadius && (radius + 1) * (radius + 2) <= share) ++radius;
    if (radius == 0 && aimed < 2) break;
    if (radius > 0) radii.push_back(radius);
    variance -= radius * (radius + 1);
    --aimed;
  }
  std::ranges::sort(radii, std::greater());
  return radii;
}

GaussianBlur::GaussianBlur(float sigma) : GaussianBlur(sigma, BuildGaussianWeights(sigma).size() <= kMaxTaps) {}

GaussianBlur::GaussianBlur(float sigma, bool is_narrow) {
  if (is_narrow) weights_ = BuildGaussianWeights(sigma);
  if (weights_.empty()) box_radii_ = PlanBoxPasses(sigma);
}

// The weights add up to 256, so the sums stay within 16 bits.
void WeighNeighbours(const uint8_t* source, uint8_t* destination, int32_t columns, ptrdiff_t neighbour,
                     std::span<const uint16_t> weights) {
  constexpr int32_t kRun = 1024;
  std::array<uint16_t, kRun> sums;
  source -= neighbour * ptrdiff_t(weights.size() / 2);
  for (int32_t start = 0; start < columns; start += kRun) {
    const int32_t count = std::min(kRun, columns - start);
    std::fill_n(sums.begin(), count, uint16_t{128});
    const uint8_t* samples = source + start;
    for (const uint16_t weight : weights) {
      for (int32_t i = 0; i < count; ++i) sums[i] = static_cast<uint16_t>(sums[i] + weight * samples[i]);
      samples += neighbour;
    }
    for (int32_t i = 0; i < count; ++i) destination[start + i] = static_cast<uint8_t>(sums[i] >> 8);
  }
}

namespace {

// Lines that lie side by side and are averaged together: pixel i of line l is at i * kLines + l.
template <int kLines>
class LineAverager {
 public:
  LineAverager(const std::vector<int>& radii, int32_t length)
      : radii_(radii),
        length_(length),
        context_(std::accumulate(radii.begin(), radii.end(), 0)),
        pixels_((size_t(length) + 2 * size_t(context_) + 1) * kLines) {}  // the last step reads one further

  // The line's pixels, to be filled and, after Run(), to be read.
  uint8_t* GetInput() { return &pixels_[size_t(context_) * kLines]; }
  const uint8_t* GetResult() const { return pixels_.data(); }

  // Continues the lines at both ends, then runs one average after the other. Each needs its radius on either side and
  // leaves its result at the start of the buffer.
  void Run() {
    uint8_t* const first = GetInput();
    uint8_t* const end = first + size_t(length_) * kLines;
    for (int32_t i = 0; i < context_; ++i) {
      std::memcpy(&pixels_[size_t(i) * kLines], first, kLines);
      std::memcpy(end + size_t(i) * kLines, end - kLines, kLines);
    }
    ptrdiff_t count = ptrdiff_t{length_} + 2 * context_;
    for (const int radius : radii_) {
      count -= 2 * radius;
      Average(count, 2 * radius + 1);
    }
  }

 private:
  void Average(ptrdiff_t count, int width) {
    // sum * reciprocal >> 23 in two halves, so that sums and products stay within 16 bits.
    const uint32_t reciprocal = (1u << 23) / static_cast<uint32_t>(width);
    const auto high = static_cast<uint16_t>(reciprocal >> 16);
    const auto low = static_cast<uint16_t>(reciprocal);
    std::array<uint16_t, kLines> sums;
    sums.fill(static_cast<uint16_t>(width >> 1));
    for (int i = 0; i < width; ++i) {
      for (int line = 0; line < kLines; ++line) sums[line] += pixels_[size_t(i) * kLines + line];
    }
    uint8_t* leaving = pixels_.data();
    const uint8_t* entering = leaving + ptrdiff_t{width} * kLines;
    for (ptrdiff_t i = 0; i < count; ++i, leaving += kLines, entering += kLines) {
      std::array<uint8_t, kLines> in, out;
      std::memcpy(in.data(), entering, kLines);
      std::memcpy(out.data(), leaving, kLines);
      for (int line = 0; line < kLines; ++line) {
        const uint16_t sum = sums[line];
        const auto low_part = static_cast<uint16_t>((uint32_t{sum} * low) >> 16);
        sums[line] = static_cast<uint16_t>(sum + in[line] - out[line]);
        out[line] = static_cast<uint8_t>(static_cast<uint16_t>(sum * high + low_part) >> 7);
      }
      std::memcpy(leaving, out.data(), kLines);
    }
  }

  const std::vector<int>& radii_;
  int32_t length_;
  int32_t context_;
  std::vector<uint8_t> pixels_;
};

}  // namespace

void GaussianBlur::BlurRows(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                            ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) const {
  if (rows < 1 || columns < 1) return;
  if (!weights_.empty()) {
    for (int32_t row = 0; row < rows; ++row) {
      WeighNeighbours(source + row * source_row_bytes, destination + row * destination_row_bytes, columns, 1, weights_);
    }
    return;
  }
  LineAverager<1> averager(box_radii_, columns);
  for (int32_t row = 0; row < rows; ++row) {
    std::memcpy(averager.GetInput(), source + row * source_row_bytes, size_t(columns));
    averager.Run();
    std::memcpy(destination + row * destination_row_bytes, averager.GetResult(), size_t(columns));
  }
}

void GaussianBlur::BlurColumns(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                               ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes) const {
  if (rows < 1 || columns < 1) return;
  if (!weights_.empty()) {
    for (int32_t row = 0; row < rows; ++row) {
      WeighNeighbours(source + row * source_row_bytes, destination + row * destination_row_bytes, columns,
                      source_row_bytes, weights_);
    }
    return;
  }
  constexpr int32_t kLines = 32;  // with fewer, the compiler unrolls the loop over them instead of vectorising it
  LineAverager<kLines> averager(box_radii_, rows);
  for (int32_t start = 0; start < columns; start += kLines) {
    const auto count = static_cast<size_t>(std::min(kLines, columns - start));
    for (ptrdiff_t row = 0; row < rows; ++row) {
      std::memcpy(averager.GetInput() + row * kLines, source + row * source_row_bytes + start, count);
    }
    averager.Run();
    for (ptrdiff_t row = 0; row < rows; ++row) {
      std::memcpy(destination + row * destination_row_bytes + start, averager.GetResult() + row * kLines, count);
    }
  }
}
