/*
 * Reads, writes and compares shadows and glows. A shared base handles the common settings of each
 * kind; the drop shadow and the inner glow call it first and then add one setting of their own.
 * Reading depends on order: what older descriptors hold is applied first and newer keys replace
 * it, except in the drop shadow, where the intensity is applied again afterwards.
 */
#include "imaging/core/styles/kinds/shadow_glow_fx.h"

#include "imaging/core/styles/effect_fields.h"
#include "imaging/core/styles/effect_geometry.h"

using Tamarind::Color;
using Tamarind::Gradient;

namespace {

constexpr uint8_t kRangeWithoutContour = 154;

void DescribeSpreading(const auto& fields, auto& effect) {
  fields.Number("_blur", effect.size);
  fields.Number("_Ckmt", effect.choke);
  fields.Percent("_Nose", effect.noise);
  fields.Flag("_AntA", effect.anti_alias);
  fields.Contour("_TrnS", effect.contour);
}

bool SpreadsSame(const auto& a, const auto& b) {
  return a.size == b.size && a.choke == b.choke && a.noise == b.noise && a.anti_alias == b.anti_alias &&
         a.contour == b.contour;
}

void DescribeShadow(const auto& fields, auto& shadow) {
  fields.Color("_Clr_", shadow.color);
  DescribeLight(fields, shadow.light);
  fields.Number("_Dstn", shadow.distance);
  DescribeSpreading(fields, shadow);
}

void DescribeGlow(const auto& fields, auto& glow) {
  fields.Percent("_ShdN", glow.jitter);
  fields.Choice("_GlwT", kGlowTechniqueCodes, glow.technique);
  fields.Percent("_Inpr", glow.range);
  DescribeSpreading(fields, glow);
}

// What older descriptors have in place of a contour.
void ReadIntensity(const EffectFieldReader& fields, EffectContour& contour) {
  // Zero stands for a missing key, so an intensity that is absent, zero or negative leaves the
  // contour alone.
  Fixed intensity = 0;
  fields.Number("_Intn", intensity);
  if (intensity > 0) contour = MakeIntensityContour(intensity);
}

void ReadGlowGradient(const EffectFieldReader& fields, Gradient& gradient) {
  // A gradient wins over a colour when both are there; with neither, the glow keeps the gradient
  // it has.
  if (fields.Find("_Grad")) {
    fields.Gradient("_Grad", gradient);
  } else if (fields.Find("_Clr_")) {
    Color color = gradient.GetRepresentativeColor();
    fields.Color("_Clr_", color);
    gradient = Gradient(color);
  }
}

const Gradient& GetDefaultGlow() {
  // Built once, on the first call, and then copied into each glow that is constructed.
  static const Gradient glow(Color(255, 255, 190));
  return glow;
}

}  // namespace

GPoint ShadowFX::GetOffset(int32_t global_angle) const {
  return ComputeEffectOffset(light.GetAngle(global_angle), FixedToLong(ClampEffectDistance(distance)));
}

void ShadowFX::ReadDescriptor(const ValueDictionary& descriptor) {
  SingleFX::ReadDescriptor(descriptor);
  const EffectFieldReader fields(descriptor);
  // Comes before DescribeShadow so that a contour in the descriptor replaces the one made from the
  // intensity.
  ReadIntensity(fields, contour);
  DescribeShadow(fields, *this);
}

void ShadowFX::WriteDescriptor(ValueDictionary& descriptor) const {
  SingleFX::WriteDescriptor(descriptor);
  DescribeShadow(EffectFieldWriter(descriptor), *this);
}

bool ShadowFX::RendersSameAs(const ShadowFX& other) const {
  return RendersSameGiven(other, [&] {
    return light.RendersSameAs(other.light) && distance == other.distance && ColorsRenderSame(color, other.color) &&
           SpreadsSame(*this, other);
  });
}

void DropShadowFX::ReadDescriptor(const ValueDictionary& descriptor) {
  ShadowFX::ReadDescriptor(descriptor);
  const EffectFieldReader fields(descriptor);
  // With both an intensity and a contour in the descriptor, the base has just settled on the
  // contour, and this puts the intensity's back. An inner shadow keeps the contour.
  ReadIntensity(fields, contour);  // here alone it wins over a contour
  fields.Flag("layerConceals", layer_conceals);
}

void DropShadowFX::WriteDescriptor(ValueDictionary& descriptor) const {
  ShadowFX::WriteDescriptor(descriptor);
  EffectFieldWriter(descriptor).Flag("layerConceals", layer_conceals);
}

bool DropShadowFX::RendersSameAs(const DropShadowFX& other) const {
  // The base answers true only if both are active or neither is, so asking for this one's activity
  // is enough.
  return ShadowFX::RendersSameAs(other) && (!IsActive() || layer_conceals == other.layer_conceals);
}

GlowFX::GlowFX() : SingleFX(191, BlendMode::kScreen), gradient(GetDefaultGlow()) {}

void GlowFX::ReadDescriptor(const ValueDictionary& descriptor) {
  SingleFX::ReadDescriptor(descriptor);
  const EffectFieldReader fields(descriptor);
  ReadGlowGradient(fields, gradient);
  ReadIntensity(fields, contour);
  // Must stand before DescribeGlow, which reads a range over it. With neither key the range is
  // 154, about 60 %; with a contour but no range it stays as it was, 128 in a new glow.
  if (!fields.Find("_TrnS")) range = kRangeWithoutContour;
  DescribeGlow(fields, *this);
}

void GlowFX::WriteDescriptor(ValueDictionary& descriptor) const {
  SingleFX::WriteDescriptor(descriptor);
  const EffectFieldWriter fields(descriptor);
  // A fade of one colour is stored as that colour alone; ReadGlowGradient turns it back into a
  // gradient.
  if (IsSolidColorFade(gradient, false))
    fields.Color("_Clr_", gradient.GetRepresentativeColor());
  else
    fields.Gradient("_Grad", gradient);
  DescribeGlow(fields, *this);
}

bool GlowFX::RendersSameAs(const GlowFX& other) const {
  return RendersSameGiven(other, [&] {
    return jitter == other.jitter && technique == other.technique && range == other.range &&
           SpreadsSame(*this, other) && GradientsRenderSame(gradient, other.gradient);
  });
}

void InnerGlowFX::ReadDescriptor(const ValueDictionary& descriptor) {
  GlowFX::ReadDescriptor(descriptor);
  EffectFieldReader(descriptor).Choice("_glwS", kGlowSourceCodes, from_edge);
}

void InnerGlowFX::WriteDescriptor(ValueDictionary& descriptor) const {
  GlowFX::WriteDescriptor(descriptor);
  EffectFieldWriter(descriptor).Choice("_glwS", kGlowSourceCodes, from_edge);
}

bool InnerGlowFX::RendersSameAs(const InnerGlowFX& other) const {
  return GlowFX::RendersSameAs(other) && (!IsActive() || from_edge == other.from_edge);
}
