#pragma once

#include <cstdint>

#include "foundation/text/unicode_string.h"
#include "imaging/core/styles/contour_curve.h"

class Value;

// The curve along which a shadow, glow, bevel or satin fades, with the name that the user gave it. Names don't count
// when contours are compared.
struct EffectContour : ContourCurve {
  static constexpr int32_t kPresetCount = 5;  // numbered from 1, which is the diagonal

  EffectContour() = default;
  explicit EffectContour(int32_t preset) { SetPreset(preset); }

  // Both drop the name. An unknown preset is the diagonal.
  void SetLinear();
  void SetPreset(int32_t preset);
  int32_t FindPreset() const;  // 0 for none

  NanoTrellis::UnicodeString name;
};

// What older files call an intensity, a percentage in 16.16: above 0 full strength comes early, below 0 it never does.
EffectContour MakeIntensityContour(int32_t intensity);

// Levels in 8.8, from 0 to 255 * 256.
WordTable BuildContourTable16(const ContourCurve& contour);

// Adds points that lie on the curve, and drops the name. More than a contour can hold fail an assertion.
void AddContourPoints(EffectContour& contour, int32_t added);
// The contour on the way from one (t = 0) to the other (t = 1).
EffectContour InterpolateContours(const EffectContour& from, const EffectContour& to, double t);

// Reading keeps the first 16 points and limits them to 0..255; fewer than two give the diagonal. A value of the wrong
// type fails an assertion.
Value WriteContourDescriptor(const EffectContour& contour);
EffectContour ReadContourDescriptor(const Value& value);
