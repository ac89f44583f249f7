/*
 * Maps floating samples through a curve, either each by itself or a whole colour by its luminance.
 * The curves are small function objects handed to templates, so that packed pixels and separate
 * planes share the arithmetic of MapColour. The logarithm stands apart, because it also gathers
 * the extremes of its results.
 */
#include "imaging/filters/kernels/tones/tone_curves.h"

#include <cmath>

namespace FilterSuite {
namespace {

struct Compress {
  // Infinity over infinity would be NaN, so that it is answered with the curve's limit. A sample
  // of 3 gives 0.75.
  float operator()(float x) const { return std::isinf(x) ? 1 : float(x / (x + 1.0)); }
};

struct Power {
  float a;
  float b;
  float operator()(float x) const { return float(std::pow(double(a * x), double(b))); }
};

template <class Curve>
void MapPlane(KernelArea<float> area, Curve curve) {
  // NaN fails the comparison as well and becomes 0; infinity goes on to the curve.
  MapSamples(area, [curve](float x) { return x > 0 ? curve(x) : 0; });
}

template <class Curve>
void MapColour(float& first, float& second, float& third, const LuminanceWeights& weights, Curve curve) {
  const auto luminance = float(double(weights[0]) * first + double(weights[1]) * second + double(weights[2]) * third);
  for (float* channel : {&first, &second, &third}) {
    if (!(luminance > 0)) *channel = 0;
    // Infinity has no ratio to anything: a channel that has it takes the end of the curve, the others vanish.
    else if (std::isinf(luminance))
      *channel = std::isinf(*channel) ? curve(luminance) : 0;
  }
  if (!(luminance > 0) || std::isinf(luminance)) return;
  // A luminance of 3 compresses to 0.75, so that the factor is 0.25. A channel of 6 then ends at
  // 1.5: only the luminance is sure to stay within 1, not each channel.
  const double scale = double(curve(luminance)) / luminance;
  for (float* channel : {&first, &second, &third}) *channel = float(*channel * scale);
}

template <class Curve>
void MapPixels(KernelArea<float> area, const LuminanceWeights& weights, Curve curve) {
  for (int32_t y = 0; y < area.rows; ++y) {
    const float* from = area.source.Row(y);
    float* to = area.destination.Row(y);
    for (int32_t x = 0; x < area.columns; ++x, from += 4, to += 4) {
      // All four floats are copied first, since MapColour works in place, on the destination.
      for (int channel = 0; channel < 4; ++channel) to[channel] = from[channel];
      MapColour(to[1], to[2], to[3], weights, curve);
    }
  }
}

template <class Curve>
void MapPlanes(const ColourPlanes& planes, int32_t rows, int32_t columns, const LuminanceWeights& weights,
               Curve curve) {
  ForSamples(
      rows, columns,
      [&](float& first, float& second, float& third) { MapColour(first, second, third, weights, curve); }, planes[0],
      planes[1], planes[2]);
}

}  // namespace

void FloatLogKernel(KernelArea<float> area, float& minimum, float& maximum, float epsilon) {
  MapSamples(area, [&](float x) {
    // Negative samples and NaN count as 0, so that ln(epsilon) is the lowest result. An epsilon of
    // 0 would turn them into minus infinity, and the minimum with them.
    const auto result = float(std::log((x > 0 ? double(x) : 0.0) + epsilon));
    // These are plain updates of the caller's variables: set them before the first call, and don't
    // share them between calls that run at the same time.
    minimum = std::min(minimum, result);
    maximum = std::max(maximum, result);
    return result;
  });
}

void CompressKernel(KernelArea<float> area) { MapPlane(area, Compress{}); }
void PowerKernel(KernelArea<float> area, float a, float b) { MapPlane(area, Power{a, b}); }

void CompressColourKernel(KernelArea<float> area, const LuminanceWeights& weights) {
  MapPixels(area, weights, Compress{});
}

void PowerColourKernel(KernelArea<float> area, const LuminanceWeights& weights, float a, float b) {
  MapPixels(area, weights, Power{a, b});
}

void CompressColourPlanes(const ColourPlanes& planes, int32_t rows, int32_t columns, const LuminanceWeights& weights) {
  MapPlanes(planes, rows, columns, weights, Compress{});
}

void PowerColourPlanes(const ColourPlanes& planes, int32_t rows, int32_t columns, const LuminanceWeights& weights,
                       float a, float b) {
  MapPlanes(planes, rows, columns, weights, Power{a, b});
}

}  // namespace FilterSuite
