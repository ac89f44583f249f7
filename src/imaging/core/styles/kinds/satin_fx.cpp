/*
 * Moves satin settings to and from descriptors through one shared key list, works out how far a
 * copy of the shape is shifted, and tells whether two satins render alike.
 */
#include "imaging/core/styles/kinds/satin_fx.h"

#include "imaging/core/styles/effect_fields.h"
#include "imaging/core/styles/effect_geometry.h"

namespace {

// `satin` is deduced as const when called for writing, so one list serves a reader that fills the
// fields and a writer that only looks at them.
void DescribeSatin(const auto& fields, auto& satin) {
  fields.Color("_Clr_", satin.color);
  fields.Angle("_lagl", satin.angle);
  fields.Number("_Dstn", satin.distance);
  fields.Number("_blur", satin.size);
  fields.Flag("_Invr", satin.invert);
  fields.Flag("_AntA", satin.anti_alias);
  fields.Contour("_MpgS", satin.contour);
}

}  // namespace

// The distance is held to 0 to 30000 pixels and turned into whole pixels first, so 40000 shifts as
// far as 30000.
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
    return angle == other.angle && distance == other.distance && size == other.size && invert == other.invert &&
           anti_alias == other.anti_alias && contour == other.contour && ColorsRenderSame(color, other.color);
  });
}
