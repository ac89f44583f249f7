/*
 * Reads, writes and compares the satin, the stroke and the three overlays. Each effect first lets
 * `SingleFX` handle the settings that effects share, then passes a reader or a writer to a
 * template that lists its own keys, or names its single key directly. The comparisons hand
 * `RendersSameGiven` a test of the effect's own settings, which looks at what would be painted
 * rather than at strict equality.
 */
#include "imaging/core/styles/fill_stroke_satin_fx.h"

#include "foundation/values/descriptor.h"
#include "imaging/core/styles/effect_fields.h"
#include "imaging/core/styles/effect_helpers.h"

namespace {

// One list serves both directions: `auto&` binds to the effect itself for the reader, and to a
// const one for the writer.
void DescribeSatin(const auto& fields, auto& satin) {
  fields.Color("_Clr_", satin.color);
  fields.Angle("_lagl", satin.angle);
  fields.Number("_Dstn", satin.distance);
  fields.Number("_blur", satin.size);
  fields.Flag("_Invr", satin.invert);
  fields.Flag("_AntA", satin.anti_alias);
  fields.Contour("_MpgS", satin.contour);
}

// A stroke's pattern has the same keys for its scale and alignment; `in_use` says that they are the gradient's.
void DescribeGradient(const auto& fields, auto& paint, bool in_use) {
  if (!fields.Includes(in_use)) return;
  fields.Gradient("_Grad", paint.gradient);
  fields.Choice("_Type", kGradientTypeCodes, paint.style);
  fields.Angle("_Angl", paint.angle);
  fields.Flag("_Rvrs", paint.reverse);
  fields.Point("_Ofst", paint.offset, "percentUnit");
  // The reader gets here even for a gradient that isn't in use, but the keys below are then the
  // pattern's and must not change the gradient.
  if (!in_use) return;
  fields.Percent("_Scl_", paint.scale);
  fields.Flag("_Algn", paint.align);
}

void DescribeStroke(const auto& fields, auto& stroke) {
  fields.Number("_Sz__", stroke.size);
  fields.Choice("_Styl", kStrokePositionCodes, stroke.position);
  fields.Choice("_PntT", kStrokePaintCodes, stroke.paint);
  fields.Color("_Clr_", stroke.color);
  // `paint` has to be read before this line, because `in_use` depends on its new value. With the
  // old one, the `_Scl_` of a pattern stroke could end up as the gradient's scale.
  DescribeGradient(fields, stroke.gradient, stroke.paint == StrokePaint::kGradient);

  const bool pattern_in_use = stroke.paint == StrokePaint::kPattern;
  if (!fields.Includes(pattern_in_use)) return;
  fields.Pattern("_Ptrn", stroke.pattern.pattern);
  fields.Point("phase", stroke.pattern.phase);
  // When a gradient paints, `_Scl_` has already been taken as its scale, so the pattern keeps the
  // one it had.
  if (!pattern_in_use) return;
  fields.Percent("_Scl_", stroke.pattern.scale);
  fields.Flag("_Lnkd", stroke.pattern.linked);
}

// Settings of a paint that isn't in use make no difference: two strokes in the same plain colour
// match even if their gradients differ.
bool PaintedSame(const StrokeFX& a, const StrokeFX& b) {
  if (a.paint != b.paint) return false;
  if (a.paint == StrokePaint::kGradient) return a.gradient.RendersSameAs(b.gradient);
  if (a.paint == StrokePaint::kPattern) return a.pattern.RendersSameAs(b.pattern);
  return ColorsRenderSame(a.color, b.color);
}

void ReadOverlayBlending(const ValueDictionary& descriptor, SingleFX& overlay) {
  // Set ahead of the base class's reading, so that an opacity found there replaces it; the other
  // way round it would overwrite what was read.
  overlay.opacity = 128;
  // The qualified name keeps the call in the base class. A virtual call would lead back to the
  // overlay's own `ReadDescriptor`, which calls this function, without end.
  overlay.SingleFX::ReadDescriptor(descriptor);
}

}  // namespace

// The distance is clamped here and not when it is read, so the field keeps the number from the
// descriptor.
GPoint SatinFX::GetOffset() const { return ComputeEffectOffset(angle, FixedToLong(ClampEffectDistance(distance))); }

void SatinFX::ReadDescriptor(const ValueDictionary& descriptor) {
  SingleFX::ReadDescriptor(descriptor);
  DescribeSatin(EffectFieldReader(descriptor), *this);
}

void SatinFX::WriteDescriptor(ValueDictionary& descriptor) const {
  SingleFX::WriteDescriptor(descriptor);
  DescribeSatin(EffectFieldWriter(descriptor), *this);
}

bool SatinFX::RendersSameAs(const SatinFX& other) const {
  return RendersSameGiven(other, [&] {
    // Names of contours don't count, and colours need only agree in 8-bit RGB.
    return angle == other.angle && distance == other.distance && size == other.size && invert == other.invert &&
           anti_alias == other.anti_alias && contour == other.contour && ColorsRenderSame(color, other.color);
  });
}

void StrokeFX::ReadDescriptor(const ValueDictionary& descriptor) {
  SingleFX::ReadDescriptor(descriptor);
  const EffectFieldReader fields(descriptor);
  DescribeStroke(fields, *this);
  // The writer puts a pattern's link under `_Lnkd`; a descriptor without that key may have it
  // under `_Algn`. This holds for a pattern stroke only, because for a gradient stroke `_Algn` is
  // the gradient's alignment.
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
  // An overlay has no second paint to share keys with, so its gradient always counts as in use,
  // and scale and alignment are read too.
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
  // Merged before the settings are written, so that these replace entries of the same key and not
  // the reverse.
  descriptor.Merge(NewDescriptor("patternFill"));
  SingleFX::WriteDescriptor(descriptor);
  DescribePattern(EffectFieldWriter(descriptor), paint);
}

bool PatternFillFX::RendersSameAs(const PatternFillFX& other) const {
  return RendersSameGiven(other, [&] { return paint.RendersSameAs(other.paint); });
}
