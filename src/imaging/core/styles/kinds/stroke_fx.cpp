/*
 * Carries a stroke's settings to and from descriptors and compares strokes by how they render. The
 * paint choice steers both: it affects which paint settings are described and which are compared.
 */
#include "imaging/core/styles/kinds/stroke_fx.h"

#include "imaging/core/styles/effect_fields.h"

namespace {

void DescribeStroke(const auto& fields, auto& stroke) {
  fields.Number("_Sz__", stroke.size);
  fields.Choice("_Styl", kStrokePositionCodes, stroke.position);
  fields.Choice("_PntT", kStrokePaintCodes, stroke.paint);
  fields.Color("_Clr_", stroke.color);
  // Relies on `paint` having been described already: on reading, the flag must reflect the
  // descriptor and not the old value.
  DescribeGradient(fields, stroke.gradient, stroke.paint == StrokePaint::kGradient);

  const bool pattern_in_use = stroke.paint == StrokePaint::kPattern;
  if (!fields.Includes(pattern_in_use)) return;
  fields.Pattern("_Ptrn", stroke.pattern.pattern);
  fields.Point("phase", stroke.pattern.phase);
  // The pattern and its phase may be described for a stroke with another paint, but scale and link
  // only for one that uses the pattern.
  if (!pattern_in_use) return;
  fields.Percent("_Scl_", stroke.pattern.scale);
  fields.Flag("_Lnkd", stroke.pattern.linked);
}

bool PaintedSame(const StrokeFX& a, const StrokeFX& b) {
  if (a.paint != b.paint) return false;
  if (a.paint == StrokePaint::kGradient) return a.gradient.RendersSameAs(b.gradient);
  if (a.paint == StrokePaint::kPattern) return a.pattern.RendersSameAs(b.pattern);
  return ColorsRenderSame(a.color, b.color);
}

}  // namespace

void StrokeFX::ReadDescriptor(const ValueDictionary& descriptor) {
  SingleFX::ReadDescriptor(descriptor);
  const EffectFieldReader fields(descriptor);
  DescribeStroke(fields, *this);
  // `_Algn` is a fallback for the link flag, read only when the pattern is in use and `_Lnkd` is
  // missing.
  if (paint == StrokePaint::kPattern && !fields.Find("_Lnkd")) fields.Flag("_Algn", pattern.linked);
}

void StrokeFX::WriteDescriptor(ValueDictionary& descriptor) const {
  SingleFX::WriteDescriptor(descriptor);
  DescribeStroke(EffectFieldWriter(descriptor), *this);
}

bool StrokeFX::RendersSameAs(const StrokeFX& other) const {
  return RendersSameGiven(
      other, [&] { return size == other.size && position == other.position && PaintedSame(*this, other); });
}
