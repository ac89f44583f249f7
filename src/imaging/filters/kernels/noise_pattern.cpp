/*
 * Draws noise patterns and row offsets, and adds a pattern to a picture. All draws go through one
 * generator, whose state is the shared seed, so the order of the calls decides the values. The
 * pattern and the offsets must be filled before noise is added; adding draws nothing, which lets
 * tiles be done in any order.
 */
#include "imaging/filters/kernels/noise_pattern.h"

#include <numbers>
#include <type_traits>

#include "foundation/exceptions.h"
#include "foundation/random.h"
#include "imaging/suites/noise/random_seed.h"

namespace FilterSuite {
namespace {

// Six uniform values of 12 bits come close to a bell; their sum deviates by 4096 / sqrt(2).
int64_t DrawGaussian(int64_t amount) {
  int32_t sum = 0;
  for (int draw = 0; draw < 3; ++draw) {
    const uint32_t bits = NextNoiseRandom();
    // Two signed values of 12 bits, -2048 to 2047, from bits 16 to 27 and bits 4 to 15 of one
    // draw.
    sum += (int32_t(bits << 4) >> 20) + (int32_t(bits << 16) >> 20);
  }
  constexpr int64_t kRootOfTwo = 11585;  // of 8192
  // With amount 10 the factor is 119946 >> 13 = 14, and a sum of 2896, one deviation, gives 42592
  // >> 12 = 10.
  return (sum * ((amount * kRootOfTwo + 4096) >> 13) + 2048) >> 12;
}

// 0 up to 2.
double DrawFloat() { return double(NextNoiseRandom() & 0x0FFFFFFF) / (1 << 27); }

template <class Sample, class Value>
void AddNoiseRows(KernelArea<Sample> area, const Value* pattern, const uint16_t* row_offsets, VPoint offset) {
  for (int32_t y = 0; y < area.rows; ++y) {
    // The pattern must reach offset.h + columns values past the greatest row offset in use.
    const Value* noise = pattern + row_offsets[offset.v + y] + offset.h;
    const Sample* from = area.source.Row(y);
    std::transform(from, from + std::max(area.columns, 0), noise, area.destination.Row(y),
                   [](Sample sample, Value value) {
                     if constexpr (std::is_same_v<Sample, float>)
                       return sample + value;
                     else
                       return ClampSample<Sample>(sample + value);
                   });
  }
}

}  // namespace

uint32_t NextNoiseRandom() {
  // The generator would stay at 0, and at all that it can't tell from 0.
  const auto seed = int32_t(uint32_t(GetRandomSeed()) % uint32_t{INT32_MAX});
  const int32_t next = NextMinimalStandard(seed != 0 ? seed : 666);
  SetRandomSeed(next);
  return uint32_t(next);
}

void RandomRowOffsetsKernel(uint16_t* offsets, int32_t count, uint32_t mask, int32_t least_distance) {
  // Offsets count as signed 16-bit numbers here, so one with the top bit set lies below 0.
  const auto distance = [](uint32_t a, uint32_t b) { return std::abs(int16_t(a) - int16_t(b)); };
  uint16_t previous = 0;
  for (int32_t i = 0; i < count; ++i) {
    // The farthest offset is the least or the greatest of all.
    if (std::max(distance(previous, mask & 0x8000), distance(previous, mask & 0x7FFF)) < least_distance) {
      NanoTrellis::ThrowAssertionFailed();
    }
    // Draws until one is far enough away; the check above makes sure that such an offset exists.
    // With mask 15 and distance 10, only 0 to 2 can follow 12.
    do offsets[i] = uint16_t(NextNoiseRandom() & mask);
    while (distance(previous, offsets[i]) < least_distance);
    previous = offsets[i];
  }
}

void UniformNoiseKernel(int16_t* values, int32_t count, int32_t amount) {
  // The lowest bit makes the range odd, and so never 0. Amount 5 gives 11 values, 0 to 10, and the
  // subtraction moves them to -5 to 5.
  const auto range = uint32_t(int16_t(2 * int64_t{amount}) | 1);
  std::generate_n(values, count, [=] { return int16_t(NextNoiseRandom() % range - uint32_t(amount)); });
}

void GaussianNoiseKernel(int16_t* values, int32_t count, int16_t amount) {
  std::generate_n(values, count, [=] { return int16_t(DrawGaussian(amount)); });
}

void NoiseValuesKernel(int16_t* values, int32_t count, int32_t amount, NoiseDistribution distribution) {
  std::generate_n(values, count, [=] {
    const int64_t value = distribution == NoiseDistribution::kGaussian
                              ? DrawGaussian(amount)
                              : int64_t{NextNoiseRandom() % (2 * uint32_t(amount) + 1)} - amount;
    return int16_t(std::clamp<int64_t>(value, -32767, 32767));
  });
}

void FloatNoiseValuesKernel(float* values, int32_t count, float amount, NoiseDistribution distribution) {
  std::generate_n(values, count, [=] {
    // From -amount up to just below amount.
    if (distribution != NoiseDistribution::kGaussian) return float(DrawFloat() * amount - amount);
    float sum = 0;
    for (int draw = 0; draw < 6; ++draw) sum += float(DrawFloat() - 1);
    return sum * float(std::numbers::sqrt2 * amount);
  });
}

void AddNoiseRowsKernel(KernelArea<uint8_t> area, const int16_t* pattern, const uint16_t* row_offsets, VPoint offset) {
  AddNoiseRows(area, pattern, row_offsets, offset);
}

template <class Sample>
void AddNoiseKernel(KernelArea<Sample> area, const FilterContext& context) {
  using Value = std::conditional_t<std::is_same_v<Sample, float>, float, int16_t>;
  // The pattern has no type of its own: it must hold floats for a float picture and 16-bit
  // integers for the others.
  AddNoiseRows(area, static_cast<const Value*>(context.pattern), context.row_offsets, context.GetTileOffset());
}

INSTANTIATE_FOR_ALL_DEPTHS(AddNoiseKernel);

}  // namespace FilterSuite
