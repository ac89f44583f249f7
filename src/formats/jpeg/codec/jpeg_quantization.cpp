#include "formats/jpeg/codec/jpeg_quantization.h"

#include <algorithm>
#include <cmath>

#include "formats/jpeg/codec/jpeg_dct.h"
#include "formats/jpeg/codec/jpeg_tables.h"

namespace {

// The DC step grows at half the rate above scale 1, so that flat areas don't fall into steps.
int ScaledStep(int base, int position, const QuantScale& scale) {
  const double factor = scale.scale;
  const int step = position == 0 && factor > 1 ? base + int((factor - 1) * base * 0.5 + 0.5) : int(base * factor + 0.5);
  return std::clamp(step, 1, std::min(scale.max_step, 255));
}

int SoftenedStep(int step, int softening_start, float softening) {
  return step <= softening_start ? step : std::max(softening_start, int(double(softening) * step + 0.5));
}

const QuantBase& ChooseBase(QuantKind kind, int variant, bool subsampled) {
  if (kind == QuantKind::kLuminance) return (variant & 0x0E) != 0 ? kLuminanceCoarse : kLuminanceFine;
  return *kChrominanceBases[((variant >> 4) & 3) + (subsampled ? 3 : 0)];
}

constexpr float kMaxCoefficient = 1023;  // the baseline process has no code for more

// Where the transformed block holds the coefficients of the zigzag order.
const std::array<uint8_t, kBlockArea> kTransformedPlaces = [] {
  std::array<uint8_t, kBlockArea> places{};
  for (int i = 0; i < kBlockArea; ++i)
    places[i] = uint8_t(kZigzag[i] % kBlockSize * kBlockSize + kZigzag[i] / kBlockSize);
  return places;
}();

// How much larger than the coefficients the transform leaves them.
double TransformGain(int position) {
  return DctGain(kZigzag[position] / kBlockSize) * DctGain(kZigzag[position] % kBlockSize) * kBlockSize;
}

}  // namespace

QuantSteps ScaleSteps(QuantKind kind, const QuantScale& scale, bool subsampled) {
  const QuantBase& base = ChooseBase(kind, scale.variant, subsampled);
  QuantSteps steps;
  for (int i = 0; i < kBlockArea; ++i) steps[i] = uint16_t(ScaledStep(base[kZigzag[i]], i, scale));
  return steps;
}

QuantTable SoftenSteps(QuantKind kind, const QuantSteps& full, float softening) {
  const QuantBase& starts = kind == QuantKind::kLuminance ? kLuminanceSofteningStart : kChrominanceSofteningStart;
  QuantTable table{{}, full};
  for (int i = 0; i < kBlockArea; ++i) {
    const int step = SoftenedStep(full[i], starts[kZigzag[i]], softening);
    CheckJpeg(step >= 1 && step <= 255, "a quantisation step");
    table.written[i] = uint8_t(step);
  }
  return table;
}

BlockQuantizer::BlockQuantizer(const QuantTable& table) {
  for (int i = 0; i < kBlockArea; ++i) {
    const double gain = TransformGain(i);
    reciprocals_[kTransformedPlaces[i]] = float(1.0 / (table.written[i] * gain));
    dead_zone_[kTransformedPlaces[i]] = i == 0 ? 0.0f : float(table.full[i] * gain / 2);
  }
}

void BlockQuantizer::Quantize(const float* transformed, float coarseness, int16_t* zigzag) const {
  alignas(32) int16_t quantized[kBlockArea];
  for (int i = 0; i < kBlockArea; ++i) {
    const float value = transformed[i];
    const float magnitude = std::fabs(value);
    const float steps = std::min(magnitude * reciprocals_[i] + 0.5f, kMaxCoefficient);
    const int rounded = magnitude < dead_zone_[i] * coarseness ? 0 : int(steps);
    quantized[i] = int16_t(value < 0 ? -rounded : rounded);
  }
  for (int i = 0; i < kBlockArea; ++i) zigzag[i] = quantized[kTransformedPlaces[i]];
}

BlockDequantizer::BlockDequantizer(const QuantSteps& steps) {
  for (int i = 0; i < kBlockArea; ++i) factors_[i] = float(steps[i] / TransformGain(i));
}

void BlockDequantizer::Dequantize(const int16_t* zigzag, float* transformed) const {
  for (int i = 0; i < kBlockArea; ++i) transformed[kTransformedPlaces[i]] = float(zigzag[i]) * factors_[i];
}
