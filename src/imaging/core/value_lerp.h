// Values on the way from `a` (t = 0) to `b` (t = 1).
#pragma once

#include <cstdint>

#include "foundation/angle.h"
#include "foundation/regions/grect.h"
#include "foundation/rounding.h"
#include "imaging/pixels/colors/color.h"
#include "imaging/pixels/patterns/effects_point.h"
#include "imaging/suites/display/quad_pixels.h"

constexpr double NumberLerp(double a, double b, double t) { return a + (b - a) * t; }
inline uint8_t ByteLerp(uint8_t a, uint8_t b, double t) { return RoundTo<uint8_t>(NumberLerp(a, b, t)); }

// Goes along the shorter arc; the result is above -180 and up to 180 degrees.
inline double AngleLerp(double a, double b, double t) {
  return NormalizeAngleDegrees(a + NormalizeAngleDegrees(b - a) * t);
}

// Mixes in 8-bit RGB.
inline Tamarind::Color ColorLerp(const Tamarind::Color& a, const Tamarind::Color& b, double t) {
  return Tamarind::Color(InterpolatePixels(a.GetNativeQuadPixel(), b.GetNativeQuadPixel(), t));
}

constexpr EffectsPoint PointLerp(EffectsPoint a, EffectsPoint b, double t) {
  return {NumberLerp(a.x, b.x, t), NumberLerp(a.y, b.y, t)};
}

// Half a pixel is added, and the fraction cut off.
constexpr GPoint IntPointLerp(GPoint a, GPoint b, double t) {
  return {int32_t(NumberLerp(a.x, b.x, t) + 0.5), int32_t(NumberLerp(a.y, b.y, t) + 0.5)};
}
