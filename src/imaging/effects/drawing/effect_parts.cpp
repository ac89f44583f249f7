/*
 * Draws one part of a layer's effects as a picture of its own and reports the mode and opacity to
 * blend it with. RenderLayerEffect makes a PartRenderer, whose Render picks a method by part. That
 * method finds the area, has a driver make a mask or fill, stores the result in the array and
 * returns the blend. Embossing a stroke differs: it changes pixels that are already in the array
 * and returns no blend.
 */
#include "imaging/effects/drawing/effect_parts.h"

#include <optional>

#include "imaging/core/layers/layer.h"
#include "imaging/core/styles/effects.h"
#include "imaging/effects/drawing/bevel_driver.h"
#include "imaging/effects/drawing/effect_fills.h"
#include "imaging/effects/drawing/effect_mask_driver.h"
#include "imaging/effects/drawing/effect_steps.h"
#include "imaging/effects/drawing/satin_driver.h"
#include "imaging/effects/drawing/stroke_driver.h"

using namespace Tamarind;

namespace {

constexpr BoundsDirection kForward = BoundsDirection::kForward;

EffectBlend GetBlend(const SingleFX& effect) { return {effect.mode, effect.opacity}; }

// Each of its steps draws a part and answers how that is blended.
class PartRenderer {
 public:
  PartRenderer(const CLayer& layer, ImageTileArray& pixels, LProgressScope* progress)
      : layout_(layer),
        effects_(layout_.effects),
        content_(GetFullContentBounds(layer)),
        pixels_(pixels),
        progress_(progress) {}

  std::optional<EffectBlend> Render(EffectPart part) {
    switch (part) {
      case EffectPart::kDropShadow:
        // The drop shadow, the outer glow and the outer bevel can reach past the content, so their
        // areas are grown from it. The inner parts get by with the content's bounds.
        return RenderShadow<DropShadowFX>(effects_.GetDropShadowBounds(content_, kForward, layout_.global_angle));
      case EffectPart::kInnerShadow:
        return RenderShadow<InnerShadowFX>(content_);
      case EffectPart::kOuterGlow:
        return RenderGlow<OuterGlowFX>(effects_.GetOuterGlowBounds(content_, kForward));
      case EffectPart::kInnerGlow:
        return RenderGlow<InnerGlowFX>(content_);
      case EffectPart::kSatin:
        return RenderSatin();
      case EffectPart::kOuterBevelHighlights:
      case EffectPart::kEmbossHighlights:
        // Outer bevels and embosses take the same path, since the layout carries the bevel's
        // settings and only the side and the light or dark half must be named here.
        return RenderBevel(BevelPart::kOuter, true);
      case EffectPart::kOuterBevelShadows:
      case EffectPart::kEmbossShadows:
        return RenderBevel(BevelPart::kOuter, false);
      case EffectPart::kInnerBevelHighlights:
        return RenderBevel(BevelPart::kInner, true);
      case EffectPart::kInnerBevelShadows:
        return RenderBevel(BevelPart::kInner, false);
      case EffectPart::kOuterStroke:
      case EffectPart::kInnerStroke:
      case EffectPart::kCenteredStroke:
        return RenderStroke(part);
      case EffectPart::kStrokeEmboss:
        // The array must already hold the stroke. With no blend returned, the caller's mode and
        // opacity stay as they were.
        EmbossStroke(progress_);
        break;
      case EffectPart::kColorOverlay:
        return RenderColorOverlay();
      case EffectPart::kGradientOverlay:
        return RenderGradientOverlay();
      case EffectPart::kPatternOverlay:
        return RenderPatternOverlay();
    }
    return std::nullopt;
  }

 private:
  template <class Shadow>
  EffectBlend RenderShadow(const GRect& area) {
    const Shadow& shadow = effects_.Get<Shadow>();
    const EffectMask mask = DescribeMask(shadow, layout_.global_angle);
    // The colour goes in at full strength with the mask as its alpha. The opacity is only
    // returned, so that whoever blends the picture applies it once.
    FillArrayWithMaskedColor(GetEffectMask(layout_.shape, area, mask, progress_), pixels_, shadow.color);
    return GetBlend(shadow);
  }

  template <class Glow>
  EffectBlend RenderGlow(const GRect& area) {
    const Glow& glow = effects_.Get<Glow>();
    const EffectMask mask = DescribeMask(glow);
    if (IsSolidColorFade(glow.gradient, false)) {
      FillArrayWithMaskedColor(GetEffectMask(layout_.shape, area, mask, progress_), pixels_,
                               glow.gradient.GetFirstColor());
    } else {
      // With several colours, each level of the mask picks its own, so the pass writes the colours
      // itself instead of filling with one.
      ExtractGlowMask(layout_.shape, area, mask, glow.gradient, pixels_, progress_);
    }
    return GetBlend(glow);
  }

  EffectBlend RenderSatin() {
    const SatinFX& satin = effects_.Get<SatinFX>();
    FillArrayWithMaskedColor(GetSatinMask(layout_.shape, content_, satin, progress_), pixels_, satin.color);
    return GetBlend(satin);
  }

  EffectBlend RenderBevel(BevelPart part, bool highlight) {
    const BevelFX& bevel = effects_.Get<BevelFX>();
    const GRect area = part == BevelPart::kInner ? content_ : effects_.GetBevelBounds(content_, kForward);
    FillArrayWithMaskedColor(RenderBevelMask(layout_, area, part, highlight, progress_), pixels_,
                             highlight ? bevel.highlight_color : bevel.shadow_color);
    // The bevel's inherited mode and opacity belong to the highlights, while the shadows have a
    // pair of their own.
    return highlight ? GetBlend(bevel) : EffectBlend{bevel.shadow_mode, bevel.shadow_opacity};
  }

  EffectBlend RenderStroke(EffectPart part) {
    const StrokeFX& stroke = effects_.Get<StrokeFX>();
    const bool is_inner = part == EffectPart::kInnerStroke, is_centered = stroke.position == StrokePosition::kCenter;
    // A centred stroke has half of its width on each side of the edge, so a size of 7 pixels gives
    // a band of 3.5. The size is a fixed-point number, and the shift keeps the half.
    const StrokeBand band{.size = stroke.ClampedSize() >> (is_centered || part == EffectPart::kCenteredStroke ? 1 : 0),
                          .position = stroke.position,
                          .grow_reference = !is_inner || is_centered};
    // The inner part of a stroke never leaves the content, even when the stroke is centred.
    const GRect area = is_inner ? content_ : effects_.GetStrokeBounds(content_);

    EffectSteps steps;
    steps.Add([&](LProgressScope* step) { RenderStrokeToArray(layout_, area, band, pixels_, step); });
    // This step is added second because it shades the pixels that the first one puts into the
    // array.
    if (effects_.HasActiveBevel(layout_.layer) && effects_.Get<BevelFX>().style == BevelStyle::kStrokeEmboss)
      steps.Add([&](LProgressScope* step) { EmbossStroke(step); });
    steps.Run(progress_);
    return GetBlend(stroke);
  }

  void EmbossStroke(LProgressScope* progress) {
    const bool is_inside = effects_.Get<StrokeFX>().position == StrokePosition::kInside;
    BevelStyle style;
    // The style has no value until the call before it succeeds, so the order of the two conditions
    // matters. A stroke inside the edge has nothing to gain from an outer bevel, nor any other
    // stroke from an inner one.
    if (effects_.GetEffectiveBevelStyle(style) && style != (is_inside ? BevelStyle::kOuter : BevelStyle::kInner))
      ApplyBevelToArray(layout_, is_inside ? BevelPart::kInner : BevelPart::kOuterUnfaded, pixels_, progress);
  }

  EffectBlend RenderColorOverlay() {
    const ColorFillFX& overlay = effects_.Get<ColorFillFX>();
    // The mask is full over the whole rectangle of the content and doesn't follow the layer's
    // shape.
    FillArrayWithMaskedColor(Channel(content_, 255), pixels_, overlay.color);
    return GetBlend(overlay);
  }

  EffectBlend RenderGradientOverlay() {
    const GradientFillFX& overlay = effects_.Get<GradientFillFX>();
    // The reference is worked out anew, because the layout holds one only for an overlay that is
    // switched on, and this part can be asked for regardless.
    const FloatRect reference = GetGradientReferenceRect(layout_.layer, overlay.paint.align);
    FillContent(StGradientFill(PlaceGradient(overlay.paint, reference, overlay.dither)));
    return GetBlend(overlay);
  }

  EffectBlend RenderPatternOverlay() {
    const PatternFillFX& overlay = effects_.Get<PatternFillFX>();
    FillContent(StPatternFill(PlacePattern(overlay.paint, layout_.layer)));
    return GetBlend(overlay);
  }

  void FillContent(const ImageTileProcessor& fill) {
    // The array takes its bounds first, so that it has tiles for the whole content when the fill
    // runs.
    pixels_.SetBounds(content_);
    pixels_.ProcessTiles(content_, fill, progress_);
  }

  // This must stay the first member, since the reference to the effects below is taken from it
  // during construction.
  const EffectLayout layout_;
  const CLayerFX& effects_;
  const GRect content_;
  ImageTileArray& pixels_;
  LProgressScope* progress_;
};

}  // namespace

void RenderLayerEffect(const CLayer& layer, EffectPart part, ImageTileArray& pixels, BlendMode& mode, uint8_t& opacity,
                       LProgressScope* progress) {
  // The renderer is gone once the blend has been returned, which is fine as the blend is held by
  // value and the picture is in the caller's array.
  if (const std::optional<EffectBlend> blend = PartRenderer(layer, pixels, progress).Render(part)) {
    mode = blend->mode;
    opacity = blend->opacity;
  }
}
