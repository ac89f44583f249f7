#include "imaging/effects/tent_blur.h"

#include <algorithm>
#include <vector>

#include "foundation/regions/rect_fitting.h"
#include "imaging/core/styles/effect_geometry.h"
#include "imaging/suites/reciprocal.h"

// A tent is two running sums: a slope that a sample raises when it enters, lowers twice at the centre and raises again
// when it leaves, and the sum of these slopes. The sums are whole numbers, so nothing drifts along a line.
namespace {

constexpr int32_t kMinTentRadius = 2;
constexpr int32_t kMaxTruncatingRadius = 50;
constexpr int kScaleBits = 20;

uint16_t LimitMask(int64_t level) { return static_cast<uint16_t>(std::min<int64_t>(level, kFullMask16)); }
uint8_t LimitByte(int64_t level) { return static_cast<uint8_t>(std::clamp<int64_t>(level, 0, 255)); }
uint8_t RoundScaledLevel(int64_t level) { return LimitByte((level + (1 << (kScaleBits - 1))) >> kScaleBits); }

// These two make what turns a weighted sum into `factor` times the mean.
auto TruncatedMean(int32_t radius, int32_t factor) {
  const int32_t total = radius * radius;
  return [=, reciprocal = ComputeReciprocalMultiplier(total)](int64_t sum) {
    sum *= factor;
    return LimitMask(sum <= INT32_MAX ? reciprocal.Divide(static_cast<int32_t>(sum)) : sum / total);
  };
}

auto RoundedMean(int32_t radius, int32_t factor) {
  return [scale = double(factor) / (radius * radius)](int64_t sum) {
    return LimitMask(static_cast<int64_t>(static_cast<double>(sum) * scale + 0.5));
  };
}

// Covers the columns of `area`, and those rows of the source that reach it.
template <class To, class From, class Finish>
EffectBuffer<To> BlurRows(const EffectBuffer<From>& source, const GRect& area, int32_t radius, const Finish& finish) {
  const GRect reach = GrownBy(area, radius - 1);
  const GRect used = reach.Intersection(source.GetBounds());
  if (area.IsEmpty() || used.IsEmpty()) return {};
  EffectBuffer<To> result({area.left, used.top, area.right, used.bottom});

  // Zeros in front, for the centre and the end of the tent to read while its front enters.
  std::vector<From> line(size_t(2 * radius) + size_t(reach.Width()));
  From* const first = line.data() + 2 * radius;
  for (int32_t y = used.top; y < used.bottom; ++y) {
    std::copy_n(&source[{used.left, y}], used.Width(), first + (used.left - reach.left));
    const From* front = first;
    int64_t slope = 0, sum = 0;
    const auto step = [&] {
      slope += front[0] - 2 * front[-radius] + front[-2 * radius];
      ++front;
      return sum += slope;
    };
    for (int32_t i = 0; i < 2 * (radius - 1); ++i) step();
    for (To& sample : std::span(&result[{area.left, y}], size_t(area.Width())))
      sample = static_cast<To>(finish(step()));
  }
  return result;
}

// Takes what BlurRows gave, all columns side by side.
template <class To, class From, class Finish>
EffectBuffer<To> BlurColumns(const EffectBuffer<From>& rows, const GRect& area, int32_t radius, const Finish& finish) {
  EffectBuffer<To> result(area);
  if (area.IsEmpty()) return result;
  const auto width = static_cast<size_t>(area.Width());
  const std::vector<From> nothing(width);
  const auto get_row = [&](int32_t y) {
    return rows.GetBounds().Contains(GPoint{area.left, y}) ? &rows[{area.left, y}] : nothing.data();
  };

  std::vector<int64_t> slopes(width), sums(width);
  for (int32_t y = area.top - 2 * (radius - 1); y < area.bottom; ++y) {
    const From *front = get_row(y + radius - 1), *centre = get_row(y - 1), *end = get_row(y - radius - 1);
    for (size_t x = 0; x < width; ++x) {
      slopes[x] += front[x] - 2 * centre[x] + end[x];
      sums[x] += slopes[x];
    }
    if (y >= area.top) std::ranges::transform(sums, &result[{area.left, y}], finish);
  }
  return result;
}

template <class Between, class To, class From, class FinishRow, class FinishColumn>
EffectBuffer<To> Blur(const EffectBuffer<From>& source, const GRect& area, int32_t radius, const FinishRow& finish_row,
                      const FinishColumn& finish_column) {
  return BlurColumns<To>(BlurRows<Between>(source, area, radius, finish_row), area, radius, finish_column);
}

}  // namespace

// One unit above a whole number is an error of rounding, not a reason for another pixel.
TentBlurPlan::TentBlurPlan(int32_t size)
    : radius_(
          int32_t(std::clamp<int64_t>((int64_t{size} + kEffectPixel - 2) >> 16, kMinTentRadius, kMaxEffectRadius))) {}

EffectBuffer<uint16_t> TentBlurPlan::Blur8To16(const EffectBuffer<uint8_t>& source, const GRect& area) const {
  if (radius_ > kMaxTruncatingRadius)
    return Blur<uint16_t, uint16_t>(source, area, radius_, RoundedMean(radius_, 256), RoundedMean(radius_, 1));
  return Blur<uint16_t, uint16_t>(source, area, radius_, TruncatedMean(radius_, 256), TruncatedMean(radius_, 1));
}

EffectBuffer<uint16_t> TentBlurPlan::Blur16(const EffectBuffer<uint16_t>& source, const GRect& area) const {
  return Blur<uint16_t, uint16_t>(source, area, radius_, TruncatedMean(radius_, 1), TruncatedMean(radius_, 1));
}

EffectBuffer<uint8_t> TentBlurPlan::Blur8(const EffectBuffer<uint8_t>& source, const GRect& area,
                                          const ByteOptions& options) const {
  CheckEffectLogic(!options.own_kernels || !options.gain_in_kernel);
  constexpr int32_t kOne = 1 << 16;
  const int32_t gain = kOne + options.gain_percent / 100;
  const double factor = options.gain_in_kernel ? 1.0 : double(gain) / kOne;
  const auto scale = static_cast<int64_t>(factor / (radius_ * radius_) * (1 << kScaleBits) + 0.5);
  if (options.own_kernels) {
    return Blur<uint8_t, uint8_t>(source, area, radius_, TruncatedMean(radius_, 1),
                                  [=](int64_t sum) { return RoundScaledLevel(sum * scale); });
  }
  const auto finish = [&](int64_t sum) {
    return options.gain_in_kernel ? InvertTentSum(sum, scale, gain) : ScaleTentSum(sum, scale);
  };
  return Blur<uint16_t, uint8_t>(source, area, radius_, TruncatedMean(radius_, 256), finish);
}

uint8_t ScaleTentSum(int64_t sum, int64_t scale) { return RoundScaledLevel((sum >> 8) * scale); }

uint8_t InvertTentSum(int64_t sum, int64_t scale, int32_t factor) {
  const int64_t level = (sum >> 8) * scale;
  if (level >= int64_t{255} << kScaleBits) return 0;
  const int64_t complement = 0xFFFFFF - (level >> 4);
  return LimitByte(((complement * factor >> 16) + 0x8000) >> 16);
}
