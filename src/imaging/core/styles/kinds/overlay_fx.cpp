/*
 * Reads, writes and compares the colour, gradient and pattern overlays. Each handles state, mode
 * and opacity through SingleFX and then its own paint.
 */
#include "imaging/core/styles/kinds/overlay_fx.h"

#include "foundation/values/descriptor.h"
#include "imaging/core/styles/effect_fields.h"

namespace {

void ReadOverlayBlending(const ValueDictionary& descriptor, SingleFX& overlay) {
  // Set before reading, so that an opacity in the descriptor replaces it; what the overlay held
  // before doesn't matter.
  overlay.opacity = 128;
  // The qualified name bypasses virtual dispatch. A plain call would land in the overlay's own
  // ReadDescriptor, which calls this function again without end.
  overlay.SingleFX::ReadDescriptor(descriptor);
}

}  // namespace

void ColorFillFX::ReadDescriptor(const ValueDictionary& descriptor) {
  ReadOverlayBlending(descriptor, *this);
  EffectFieldReader(descriptor).Color("_Clr_", color);
}

void ColorFillFX::WriteDescriptor(ValueDictionary& descriptor) const {
  SingleFX::WriteDescriptor(descriptor);
  EffectFieldWriter(descriptor).Color("_Clr_", color);
}

bool ColorFillFX::RendersSameAs(const ColorFillFX& other) const {
  return RendersSameGiven(other, [&] { return ColorsRenderSame(color, other.color); });
}

void GradientFillFX::ReadDescriptor(const ValueDictionary& descriptor) {
  ReadOverlayBlending(descriptor, *this);
  // The flag is plain true because a gradient overlay has no other paint; a stroke passes whether
  // its paint is a gradient.
  DescribeGradient(EffectFieldReader(descriptor), paint, true);
}

void GradientFillFX::WriteDescriptor(ValueDictionary& descriptor) const {
  SingleFX::WriteDescriptor(descriptor);
  DescribeGradient(EffectFieldWriter(descriptor), paint, true);
}

bool GradientFillFX::RendersSameAs(const GradientFillFX& other) const {
  return RendersSameGiven(other, [&] { return dither == other.dither && paint.RendersSameAs(other.paint); });
}

void PatternFillFX::ReadDescriptor(const ValueDictionary& descriptor) {
  ReadOverlayBlending(descriptor, *this);
  DescribePattern(EffectFieldReader(descriptor), paint);
}

void PatternFillFX::WriteDescriptor(ValueDictionary& descriptor) const {
  // This overlay alone of the three merges in a new descriptor, before its own keys are written.
  descriptor.Merge(NewDescriptor("patternFill"));
  SingleFX::WriteDescriptor(descriptor);
  DescribePattern(EffectFieldWriter(descriptor), paint);
}

bool PatternFillFX::RendersSameAs(const PatternFillFX& other) const {
  return RendersSameGiven(other, [&] { return paint.RendersSameAs(other.paint); });
}
