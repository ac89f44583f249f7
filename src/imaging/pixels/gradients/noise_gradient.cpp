#include "imaging/pixels/gradients/noise_gradient.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "foundation/random.h"
#include "imaging/pixels/tiles/image_tile.h"

// A stored seed stands for its colours, so the constants and the precision of every step here are part of the format.
namespace Tamarind {
namespace {

using Quad = std::array<float, 4>;  // the three channels of the colour model, then opacity
constexpr size_t kOpacity = 3;

constexpr int kMaxOctaves = 64;
constexpr double kLowestFrequency = 0.7539822578430175, kHighestFrequency = 2607.594515054685;
constexpr double kFaintestAmplitude = 1 / 65535.0;
constexpr int32_t kMiddleDraw = (1 << 30) - 1;
constexpr double kUnitsPerDraw = 1.0 / (1 << 30), kRadiansPerDraw = 2.925836239953128e-09;
constexpr int32_t kSineSteps = 4096;
constexpr double kRadiansPerStep = 0.0015339808305725455, kStepsPerRadian = 651.8986287636712;

struct Octave {
  float frequency;
  Quad coefficients;
  Quad phases;
};

std::vector<Octave> DrawOctaves(int32_t seed, int32_t roughness) {
  const auto draw = [&seed] { return double(seed = NextMinimalStandard(seed)) - kMiddleDraw; };
  const double rough = std::clamp(roughness, 0, GradientNoise::kRoughest);
  const auto damping = float(1 / (0.2 + 0.7 * rough / GradientNoise::kRoughest));
  std::vector<Octave> octaves;
  for (int i = 0; i < kMaxOctaves; ++i) {
    const auto amplitude = float(std::pow(double(damping), double(-0.15f * float(i))));
    Octave& octave = octaves.emplace_back();
    for (float& coefficient : octave.coefficients) coefficient = float(draw() * amplitude * kUnitsPerDraw);
    for (float& phase : octave.phases) phase = float(draw() * kRadiansPerDraw);
    octave.frequency = float(FloatPower(1.18f, i) * kLowestFrequency);
    if (amplitude < kFaintestAmplitude || octave.frequency > kHighestFrequency) break;
  }
  return octaves;
}

const std::array<float, kSineSteps>& GetSines() {
  static const auto sines = [] {
    std::array<float, kSineSteps> table;
    for (size_t i = 0; i < table.size(); ++i) table[i] = float(std::sin(double(i) * kRadiansPerStep));
    return table;
  }();
  return sines;
}

Quad SumWaves(const std::vector<Octave>& octaves, double position) {
  const auto& sines = GetSines();
  Quad sums{};
  for (const Octave& octave : octaves) {
    for (size_t c = 0; c < sums.size(); ++c) {
      const auto step = int32_t((octave.frequency * position + octave.phases[c]) * kStepsPerRadian);
      sums[c] += octave.coefficients[c] * sines[size_t(step & (kSineSteps - 1))];
    }
  }
  return sums;
}

// Limits the sums to -1..1. An opacity that isn't shown has no say in the length, and isn't used.
void Limit(Quad& sums, const GradientNoise& noise) {
  if (!noise.vector_colors) {
    for (float& sum : sums) sum = std::clamp(sum, -1.0f, 1.0f);
    return;
  }
  if (!noise.show_transparency) sums[kOpacity] = 0;
  double squares = 0;
  for (double sum : sums) squares += sum * sum;
  if (squares <= 1) return;
  const double shrink = 1 / std::sqrt(squares);
  for (float& sum : sums) sum = float(sum * shrink);
}

// Takes a sum from -1..1 to a channel's range.
struct Range {
  float base;
  float half;

  int32_t At(float sum) const { return int32_t(base + (sum + 1.0) * half); }
};

Range GetRange(const GradientNoise& noise, size_t c) {
  constexpr double kFull = GradientNoise::kFullRange;
  const double low = std::min<double>(noise.minimum[c], kFull), high = std::min<double>(noise.maximum[c], kFull);
  const double top = c == kOpacity ? kRampFull : noise.color_model == ColorCode::kHSB ? 65535 : kFull;
  const bool is_signed = noise.color_model == ColorCode::kLab && (c == 1 || c == 2);
  return {float(low * top / kFull - (is_signed ? kFull / 2 : 0)), float((high - low) * top / (2 * kFull))};
}

Color MakeColor(ColorCode model, int32_t first, int32_t second, int32_t third) {
  const auto stretched = [](int32_t value, int64_t top) { return uint16_t((value * top + 16384) >> 15); };
  const auto axis = [](int32_t value) { return uint16_t(std::clamp((value * 25 + 16) >> 5, -12800, 12700)); };
  switch (model) {
    case ColorCode::kHSB:
      return {model, {uint16_t(first), uint16_t(second), uint16_t(third), 0}};
    case ColorCode::kLab:
      return {model, {stretched(first, 10000), axis(second), axis(third), 0}};
    default:
      return {ColorCode::kRGB, {stretched(first, 65535), stretched(second, 65535), stretched(third, 65535), 0}};
  }
}

uint16_t GetLevel(const Color& color, int channel, ColorCode code) {
  return uint16_t((color.ConvertTo(code).Get16Bit().components[size_t(channel)] * uint32_t{kRampFull} + 32768) / 65535);
}

}  // namespace

GradientRamp BuildNoiseRamp(const GradientNoise& noise, bool reverse, int channel, const ColorSpace* space) {
  if (channel == kAlphaChannel && !noise.show_transparency) return MakeOpaqueRamp();
  const std::vector<Octave> octaves = DrawOctaves(noise.random_seed, noise.roughness);
  const Range ranges[] = {GetRange(noise, 0), GetRange(noise, 1), GetRange(noise, 2), GetRange(noise, kOpacity)};

  GradientRamp ramp;
  for (size_t x = 0; x < ramp.size(); ++x) {
    Quad sums = SumWaves(octaves, double(x) / kRampEnd);
    Limit(sums, noise);
    const auto value = [&](size_t c) { return ranges[c].At(sums[c]); };
    ramp[x] = channel == kAlphaChannel ? uint16_t(value(kOpacity))
                                       : GetLevel(MakeColor(noise.color_model, value(0), value(1), value(2)), channel,
                                                  space->GetColorCode());
  }
  if (reverse) std::ranges::reverse(ramp);
  return ramp;
}

int CountNoiseOctaves(int32_t roughness) { return int(DrawOctaves(0, roughness).size()); }

float FloatPower(float base, int32_t exponent) {
  float power = 1;
  for (int64_t rest = std::abs(int64_t{exponent}); rest != 0; rest >>= 1, base *= base)
    if (rest & 1) power *= base;
  return exponent < 0 ? 1 / power : power;
}

}  // namespace Tamarind
