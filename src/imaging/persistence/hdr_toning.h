// How the floating samples of a layered file are brought into the range of a screen, as the file itself says it.
#pragma once

#include <cstdint>

#include "foundation/text/unicode_string.h"
#include "imaging/core/styles/contour_curve.h"
#include "imaging/filters/kernels/tones/tone_curves.h"

struct HDRToningSettings {
  // Every other method, up to 3, is served by compressing the highlights.
  static constexpr uint32_t kExposureAndGamma = 1;

  uint32_t method = kExposureAndGamma;
  double exposure = 0;  // in stops
  double gamma = 1;
  // Only kept for the editor.
  double radius = 16;
  double threshold = 0.5;
  ContourCurve curve{};
  NanoTrellis::UnicodeString curve_name{};

  bool IsIdentity() const { return method == kExposureAndGamma && exposure == 0 && gamma == 1; }
  void SetNeutral();
  HDRToningSettings CopyWithExposure(double more) const;  // any change makes the method exposure and gamma

  friend bool operator==(const HDRToningSettings& a, const HDRToningSettings& b);  // whatever the curves are called
};

uint64_t GetHDRToningRecordLength(const HDRToningSettings& settings);
void WriteHDRToning(const HDRToningSettings& settings, SWriteStream& stream);
// What an old record lacks stays as it is, and so does everything when it fails. Numbers are limited to their ranges.
void ReadHDRToning(SReadStream& stream, HDRToningSettings& settings);

// For every image mode: the colour engine doesn't tell those of a document's own RGB space.
constexpr FilterSuite::LuminanceWeights GetLuminanceWeights() { return {0.3f, 0.59f, 0.11f}; }

// One plane; pixels of four floats, of which the first is no colour; three planes. The first two may work in place,
// too.
void ToneHDRPlane(FilterSuite::KernelArea<float> area, const HDRToningSettings& settings);
void ToneHDRPixels(FilterSuite::KernelArea<float> area, const HDRToningSettings& settings,
                   const FilterSuite::LuminanceWeights& weights);
void ToneHDRPixelsInPlace(const FilterSuite::ColourPlanes& planes, int32_t rows, int32_t columns,
                          const HDRToningSettings& settings, const FilterSuite::LuminanceWeights& weights);
