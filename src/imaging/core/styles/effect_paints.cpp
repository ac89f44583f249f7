/*
 * Decides whether two colours, gradients or patterns would look the same when painted, and
 * supplies the gradient that a new paint starts with. Colours and gradients are compared in RGB,
 * so two that were given in different models can still match, while the settings that lay a paint
 * over the layer must be equal.
 */
#include "imaging/core/styles/effect_paints.h"

#include "imaging/pixels/colors/rgb_color_space.h"

using Tamarind::Color;
using Tamarind::Gradient;
using Tamarind::GradientStopType;

namespace {

// Built on first use and then kept; each new paint copies it into its own `gradient`.
const Gradient& GetDefaultGradient() {
  static const Gradient gradient(Color(0, 0, 0), Color(255, 255, 255), GradientStopType::kForeground,
                                 GradientStopType::kBackground, {});
  return gradient;
}

}  // namespace

GradientPaint::GradientPaint() : gradient(GetDefaultGradient()) {}

bool GradientPaint::RendersSameAs(const GradientPaint& other) const {
  return style == other.style && angle == other.angle && reverse == other.reverse && scale == other.scale &&
         offset == other.offset && align == other.align && GradientsRenderSame(gradient, other.gradient);
}

// A nil identifier means that no pattern is named, so nothing counts as missing.
bool PatternPaint::IsMissing() const { return !pattern.GetID().IsNil() && pattern.IsEmpty(); }

bool PatternPaint::RendersSameAs(const PatternPaint& other) const {
  return scale == other.scale && phase == other.phase && linked == other.linked && pattern.IsEquivalent(other.pattern);
}

bool ColorsRenderSame(const Color& a, const Color& b) { return a.GetRGB8() == b.GetRGB8(); }

bool GradientsRenderSame(const Gradient& a, const Gradient& b) {
  return a.EqualsInColorSpace(b, Tamarind::RGBColorSpace::Instance());
}

bool IsSolidColorFade(const Gradient& gradient, bool reverse) {
  return gradient.IsSolidColor() && gradient.IsOpaqueToTransparentFade(reverse);
}
