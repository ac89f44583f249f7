/*
 * Carries a bevel's settings to and from a descriptor and decides whether two bevels would look
 * alike. One template lists the keys for both directions, given a field reader or a field writer.
 * The comparison is split into shape, light, colour and texture, and gets that far only when both
 * bevels are active and agree in the highlight's mode and opacity.
 */
#include "imaging/core/styles/kinds/bevel_fx.h"

#include "foundation/rounding.h"
#include "imaging/core/styles/effect_fields.h"

namespace {

void DescribeBevel(const auto& fields, auto& bevel) {
  fields.Choice("_hglM", kBlendModeCodes, bevel.mode);
  fields.Color("_hglC", bevel.highlight_color);
  fields.Percent("_hglO", bevel.opacity);
  fields.Choice("_sdwM", kBlendModeCodes, bevel.shadow_mode);
  fields.Color("_sdwC", bevel.shadow_color);
  fields.Percent("_sdwO", bevel.shadow_opacity);

  fields.Choice("_bvlS", kBevelStyleCodes, bevel.style);
  fields.Choice("_bvlT", kBevelTechniqueCodes, bevel.technique);
  fields.Number("_blur", bevel.size);
  fields.Number("_Sftn", bevel.soften);
  fields.Percent("_srgR", bevel.depth);
  fields.Choice("_bvlD", kBevelDirectionCodes, bevel.down);

  DescribeLight(fields, bevel.light);
  fields.Angle("_Lald", bevel.altitude);
  fields.Contour("_TrnS", bevel.gloss_contour);
  fields.Flag("antialiasGloss", bevel.gloss_anti_alias);

  fields.Flag("useShape", bevel.use_contour);
  // The flag above has to be described first, because on reading the choice made here rests on the
  // value just taken from the descriptor.
  if (fields.Includes(bevel.use_contour)) {
    fields.Contour("_MpgS", bevel.contour);
    fields.Flag("_AntA", bevel.anti_alias);
    fields.Percent("_Inpr", bevel.range);
  }

  fields.Flag("useTexture", bevel.use_texture);
  if (fields.Includes(bevel.use_texture)) {
    DescribePattern(fields, bevel.texture);
    fields.Percent("textureDepth", bevel.texture_depth);
    fields.Flag("_InvT", bevel.invert_texture);
  }
}

// The highlight's mode and opacity are not compared here since RendersSameGiven does it, as the
// base's `mode` and `opacity`.
bool ColoredSame(const BevelFX& a, const BevelFX& b) {
  return a.shadow_mode == b.shadow_mode && a.shadow_opacity == b.shadow_opacity &&
         ColorsRenderSame(a.highlight_color, b.highlight_color) && ColorsRenderSame(a.shadow_color, b.shadow_color);
}

bool ShapedSame(const BevelFX& a, const BevelFX& b) {
  return a.style == b.style && a.technique == b.technique && a.size == b.size && a.soften == b.soften &&
         a.depth == b.depth && a.down == b.down && a.use_contour == b.use_contour && a.contour == b.contour &&
         a.anti_alias == b.anti_alias && a.range == b.range;
}

bool LitSame(const BevelFX& a, const BevelFX& b) {
  return a.light.RendersSameAs(b.light) && a.altitude == b.altitude && a.gloss_contour == b.gloss_contour &&
         a.gloss_anti_alias == b.gloss_anti_alias;
}

bool TexturedSame(const BevelFX& a, const BevelFX& b) {
  if (!a.use_texture || !b.use_texture) return a.use_texture == b.use_texture;
  return a.texture_depth == b.texture_depth && a.invert_texture == b.invert_texture &&
         a.texture.RendersSameAs(b.texture);
}

}  // namespace

void BevelFX::ReadDescriptor(const ValueDictionary& descriptor) {
  // Takes the state alone: SingleFX::ReadDescriptor would also look for the general mode and
  // opacity keys, while a bevel has those two under the highlight's keys.
  ReadState(descriptor);
  const EffectFieldReader fields(descriptor);
  range = 255;
  // Has to fill in `size` before the height below is divided by it. A height of 5 with a size of
  // 10 gives half of 100 %, a depth of 50 %; with size 0 the divisor is 1, so 5 gives 500 %. A
  // percentage in the descriptor wins over a height.
  DescribeBevel(fields, *this);

  // Older descriptors give the height in pixels.
  if (const Value* strength = fields.Find("_srgh"); strength && !fields.Find("_srgR"))
    depth = RoundToLong(strength->GetDouble() / (size == 0 ? 1 : FixedToDouble(size)) * kHundredPercent);
}

void BevelFX::WriteDescriptor(ValueDictionary& descriptor) const {
  WriteState(descriptor);
  DescribeBevel(EffectFieldWriter(descriptor), *this);
}

bool BevelFX::RendersSameAs(const BevelFX& other) const {
  return RendersSameGiven(other, [&] {
    return ShapedSame(*this, other) && LitSame(*this, other) && ColoredSame(*this, other) && TexturedSame(*this, other);
  });
}
