/*
 * Draws a layer's effects group by group, with one function for each place in the stack, so that
 * the caller can put the layer's own pixels between them. Each function looks up the effects that
 * are shown, queues them as steps from bottom to top and runs the steps before it returns,
 * blending into the caller's tile. Strokes work differently: their masks are collected in separate
 * bands, and paint for them goes into a tile of its own call.
 */
#include "imaging/effects/drawing/layer_effects_draw.h"

#include "framework/core/progress_scope.h"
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

// Null unless it is on, and the layer shows its effects.
template <class Effect>
const Effect* FindShown(const EffectLayout& layout) {
  // The result points into the layout's effects, which must therefore stay alive until the steps
  // have run.
  const Effect& effect = layout.effects.Get<Effect>();
  return effect.IsOn() && layout.layer.HasVisibleLayerEffects() ? &effect : nullptr;
}

template <class Shadow>
void DrawShadow(const EffectLayout& layout, const Shadow& shadow, ImageTile& tile, LProgressScope* progress) {
  ApplyShadowMask(layout.shape, DescribeMask(shadow, layout.global_angle), shadow, tile, progress);
}

template <class Glow>
void DrawGlow(const EffectLayout& layout, const Glow& glow, ImageTile& tile, LProgressScope* progress) {
  ApplyGlowMask(layout.shape, DescribeMask(glow), glow, tile, progress);
}

// Later overlays lie on top, so an opaque colour in normal mode hides the pattern and the
// gradient. The whole tile is painted without regard to the layer's shape.
void DrawOverlays(const EffectLayout& layout, ImageTile& tile) {
  const auto fill = [&](CFXProc&& pass) { FillRectWithProc(pass, tile.GetBounds()); };
  if (const auto* overlay = FindShown<PatternFillFX>(layout)) {
    const PlacedPattern paint = PlacePattern(overlay->paint, layout.layer);
    fill(ApplyPatternFillFXProc(tile, paint, {overlay->mode, overlay->opacity}, nullptr));
  }
  if (const auto* overlay = FindShown<GradientFillFX>(layout)) {
    const PlacedGradient paint = PlaceGradient(overlay->paint, layout.overlay_reference, overlay->dither);
    fill(ApplyGradientFillFXProc(tile, paint, {overlay->mode, overlay->opacity}, nullptr));
  }
  if (const auto* overlay = FindShown<ColorFillFX>(layout))
    fill(ApplyFXProc(tile, overlay->color, {overlay->mode, overlay->opacity}, nullptr));
}

// Measures the stroke once for two results: the gradient goes into the tile and the band's mask
// into `recorded`, which must hold all of the tile's bounds.
bool PaintShapeBurst(const EffectLayout& layout, const StrokeFX& stroke, ImageTile& tile, ChannelBuffer& recorded,
                     LProgressScope* progress) {
  const StrokeBand band = DescribeBand(stroke);
  ShapeBurstStrokeFXProc pass(tile, MakeShapeBurstTables(stroke, band, tile.GetColorSpace()),
                              {stroke.mode, stroke.opacity}, recorded, progress);
  return RenderStrokeMask(layout.shape, tile.GetBounds(), band, pass);
}

bool CollectBand(const EffectLayout& layout, const StrokeBand& band, ChannelBuffer& buffer, LProgressScope* progress) {
  // Making the pass clears the buffer, so it is 0 wherever the stroke doesn't reach, even if
  // nothing is rendered.
  ExtractMaskFXProc pass(buffer, progress);
  return RenderStrokeMask(layout.shape, buffer.GetBounds(), band, pass);
}

}  // namespace

void DrawEffectsBehindLayer(const EffectLayout& layout, ImageTile& tile, LProgressScope* progress) {
  EffectSteps steps;
  // A shown shadow is drawn either here or by DrawUnconcealedShadow, depending on
  // `layer_conceals`, but never by both. The pointer is captured by value because it ends with
  // this `if`, before the step runs.
  if (const auto* shadow = FindShown<DropShadowFX>(layout); shadow && shadow->layer_conceals)
    steps.Add([&, shadow](LProgressScope* step) { DrawShadow(layout, *shadow, tile, step); });
  if (const auto* glow = FindShown<OuterGlowFX>(layout))
    steps.Add([&, glow](LProgressScope* step) { DrawGlow(layout, *glow, tile, step); });
  steps.Run(progress);
}

void DrawUnconcealedShadow(const EffectLayout& layout, ImageTile& tile, LProgressScope* progress) {
  if (const auto* shadow = FindShown<DropShadowFX>(layout); shadow && !shadow->layer_conceals)
    DrawShadow(layout, *shadow, tile, progress);
}

void DrawInnerShadow(const EffectLayout& layout, ImageTile& tile, LProgressScope* progress) {
  if (const auto* shadow = FindShown<InnerShadowFX>(layout)) DrawShadow(layout, *shadow, tile, progress);
}

void DrawInnerEffects(const EffectLayout& layout, ImageTile& tile, LProgressScope* progress) {
  DrawOverlays(layout, tile);
  const auto* satin = FindShown<SatinFX>(layout);
  const auto* glow = FindShown<InnerGlowFX>(layout);
  // Dereferences `glow` only when run, and it is added only when there is one.
  const auto draw_glow = [&](LProgressScope* step) { DrawGlow(layout, *glow, tile, step); };
  EffectSteps steps;
  // A glow that doesn't start from the edge goes beneath the satin, one from the edge above it.
  // Just one of the two lines can add it.
  if (glow && !glow->from_edge) steps.Add(draw_glow);
  if (satin) steps.Add([&](LProgressScope* step) { ApplySatinMask(layout.shape, *satin, tile, step); });
  if (glow && glow->from_edge) steps.Add(draw_glow);
  steps.Run(progress);
}

// Either tile may be null, which leaves out that side. An inner bevel never touches the outer
// tile, nor an outer bevel the inner one; other styles draw into both.
void DrawBevel(const EffectLayout& layout, ImageTile* inner_tile, ImageTile* outer_tile, bool outer,
               LProgressScope* progress) {
  BevelStyle style;
  // `style` has no value until GetEffectiveBevelStyle succeeds, so it must not be read before this
  // line.
  if (!layout.layer.HasVisibleLayerEffects() || !layout.effects.GetEffectiveBevelStyle(style)) return;
  const BevelPart outer_part = outer ? BevelPart::kOuter : BevelPart::kOuterUnfaded;
  EffectSteps steps;
  if (outer_tile && style != BevelStyle::kInner)
    steps.Add([&](LProgressScope* step) { ApplyBevelMasks(layout, outer_part, *outer_tile, step); });
  if (inner_tile && style != BevelStyle::kOuter)
    steps.Add([&](LProgressScope* step) { ApplyBevelMasks(layout, BevelPart::kInner, *inner_tile, step); });
  steps.Run(progress);
}

void DrawEmbossOuterPart(const EffectLayout& layout, ImageTile& tile, LProgressScope* progress) {
  // Tests the style as it is set; whether the bevel is shown at all is left to DrawBevel.
  if (layout.effects.Get<BevelFX>().style == BevelStyle::kEmboss) DrawBevel(layout, nullptr, &tile, true, progress);
}

// Fills the requested bands with the stroke's masks and, if there is a tile, paints it. Returns
// whether anything was drawn.
bool DrawStroke(const EffectLayout& layout, ImageTile* tile, const StrokeBands& bands, LProgressScope* progress) {
  // Done before the stroke is looked up, so that the bands are 0 also when none is shown or the
  // stroke lies on the other side.
  for (ChannelBuffer* buffer : {bands.outside, bands.inside, bands.centered}) {
    if (buffer) buffer->SetConstant(0);
  }
  const auto* stroke = FindShown<StrokeFX>(layout);
  if (!stroke) return false;
  const StrokeBand whole = DescribeBand(*stroke);
  const bool is_centered = whole.position == StrokePosition::kCenter;
  // Only a centered stroke has a centered band. It can be split into an outside and an inside band
  // as well, while other strokes fill just the band of their own position.
  CheckEffectLogic(is_centered || !bands.centered);

  // A shape burst is painted while the whole stroke is measured, and only once, be that band asked for or not.
  const bool bursts = tile && IsShapeBurst(*stroke);
  bool drawn = false;
  EffectSteps steps;
  // The steps run after this lambda has returned, so they copy its parameters; `drawn` is shared
  // by reference and gathers the results of all of them.
  const auto add_band = [&](ChannelBuffer* buffer, StrokePosition position) {
    if (bursts && position == whole.position) {
      steps.Add([&, buffer](LProgressScope* step) {
        // The pass always records, so without a band it gets a scratch buffer as large as the
        // tile; with one, the scratch stays empty.
        StScratchChannelBuffer unwanted(buffer ? GRect{} : tile->GetBounds());
        drawn |= PaintShapeBurst(layout, *stroke, *tile, buffer ? *buffer : unwanted, step);
      });
    } else if (buffer && (is_centered || position == whole.position)) {
      // For a centered shape burst this still collects the outside and inside masks, while the
      // centered step does the painting.
      steps.Add([&, buffer, position](LProgressScope* step) {
        drawn |= CollectBand(layout, {whole.size, position}, *buffer, step);
      });
    }
  };
  add_band(bands.outside, StrokePosition::kOutside);
  add_band(bands.inside, StrokePosition::kInside);
  add_band(bands.centered, StrokePosition::kCenter);
  steps.Run(progress);

  // One call with the growth of the whole stroke serves all bands, so the outside and inside parts
  // share one placement of the paint.
  if (drawn && tile) FillWithStrokePaint(layout, whole.GetReferenceGrowth(), *tile, nullptr);
  return drawn;
}
