// The light, gradients and patterns that several effects have in common.
#pragma once

#include <cstdint>

#include "imaging/core/styles/kinds/single_fx.h"
#include "imaging/pixels/gradients/gradient.h"
#include "imaging/pixels/patterns/effects_point.h"
#include "imaging/pixels/patterns/pattern.h"

// Where the light comes from, counterclockwise from the right: from the effect's own angle, or from the image's.
struct EffectLight {
  bool use_global = true;
  Fixed angle = LongToFixed(120);

  Fixed GetAngle(int32_t global_angle) const { return use_global ? LongToFixed(global_angle % 360) : angle; }
  bool RendersSameAs(const EffectLight& other) const {
    return use_global == other.use_global && (use_global || angle == other.angle);
  }
  friend bool operator==(const EffectLight&, const EffectLight&) = default;
};

// A gradient, and how it is laid over a layer.
struct GradientPaint {
  GradientPaint();  // from the foreground colour to the background colour

  Tamarind::Gradient gradient;
  Tamarind::GradientStyle style = Tamarind::GradientStyle::kLinear;
  double angle = 90;
  bool reverse = false;
  Fixed scale = kHundredPercent;
  EffectsPoint offset;  // in percent
  bool align = true;    // spans the layer's content, not the image

  bool RendersSameAs(const GradientPaint& other) const;
  friend bool operator==(const GradientPaint&, const GradientPaint&) = default;
};

// A pattern, and how it is laid over a layer. One that was read from a descriptor has a name and an identifier, but no
// pixels until `CLayerFX::ReplacePatterns` has found them.
struct PatternPaint {
  Tamarind::VDPattern pattern;
  Fixed scale = kHundredPercent;
  EffectsPoint phase;
  bool linked = true;  // moves with the layer

  bool IsMissing() const;  // it names a pattern whose pixels aren't here
  bool RendersSameAs(const PatternPaint& other) const;
  friend bool operator==(const PatternPaint&, const PatternPaint&) = default;
};

// Effects are drawn in 8-bit RGB, whatever model their colours were given in.
bool ColorsRenderSame(const Tamarind::Color& a, const Tamarind::Color& b);
bool GradientsRenderSame(const Tamarind::Gradient& a, const Tamarind::Gradient& b);

// Whether it is one colour that fades from opaque to clear, or with `reverse` the other way.
bool IsSolidColorFade(const Tamarind::Gradient& gradient, bool reverse);
