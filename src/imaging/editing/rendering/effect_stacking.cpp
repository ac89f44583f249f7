/*
 * Sorts a layer's effects into steps beneath, inside and above it, and leaves the drawing itself
 * to the shared effect functions. Each step asks for one band of the stroke, which paints nothing
 * if the stroke has no such band. A bevel beside the edge is shared out in the same way, its outer
 * part beneath and its inner part inside.
 */
#include "imaging/editing/rendering/effect_stacking.h"

#include "imaging/core/layers/layer.h"
#include "imaging/core/styles/kinds/bevel_fx.h"
#include "imaging/core/styles/kinds/stroke_fx.h"
#include "imaging/editing/rendering/tile_copy.h"
#include "imaging/effects/drawing/layer_effects_draw.h"
#include "imaging/pixels/tiles/channel_buffer.h"

using Tamarind::ChannelBuffer;
using Tamarind::ImageTile;

namespace {

using Band = ChannelBuffer* StrokeBands::*;

// Whether the bevel has a part on each side of the layer's edge, or on one of them.
bool HasBevelBesideEdge(const CLayerFX& effects) {
  const BevelFX& bevel = effects.Get<BevelFX>();
  return bevel.IsActive() && bevel.style != BevelStyle::kEmboss && bevel.style != BevelStyle::kStrokeEmboss;
}

bool HasStrokeBand(const CLayerFX& effects, Band band) {
  const StrokeFX& stroke = effects.Get<StrokeFX>();
  if (!stroke.IsActive()) return false;  // nor is it embossed: the layer's bounds leave no room for that
  if (effects.IsCenteredStrokeWithPlainBevel()) return band == &StrokeBands::centered;
  // A stroke that is neither inside nor outside passes both tests from here on, so it is painted
  // in two halves, one beneath the layer and one inside. With a plain bevel the line above has
  // already answered, so no half is painted besides the single piece.
  if (band == &StrokeBands::outside) return stroke.position != StrokePosition::kInside;
  return band == &StrokeBands::inside && stroke.position != StrokePosition::kOutside;
}

void PaintStroke(const EffectLayout& layout, Band band, ImageTile& tile) {
  const CLayerFX& effects = layout.effects;
  if (!HasStrokeBand(effects, band)) return;
  StTileCopy stroked(tile);
  Tamarind::StScratchChannelBuffer coverage(tile.GetBounds());
  StrokeBands bands;
  bands.*band = &coverage;
  if (!DrawStroke(layout, &stroked, bands)) return;
  // An embossed stroke gets its bevel while it is still a copy, so that the merge below cuts the
  // bevel to the stroke's coverage as well.
  if (effects.Get<BevelFX>().style == BevelStyle::kStrokeEmboss) {
    const bool inside = band == &StrokeBands::inside;
    DrawBevel(layout, inside ? &stroked : nullptr, inside ? nullptr : &stroked, false);
  }
  tile.CompositeTile(stroked, coverage, BlendMode::kReplace);
}

}  // namespace

bool EffectsNeedIsolation(const CLayer& layer) {
  const CLayerFX& effects = layer.GetSettings().GetEffects();
  // Inner effects count only if they don't blend as a part of the layer; otherwise they are drawn
  // onto its content.
  return effects.HasVisibleEffectsBehind(layer) || effects.HasVisibleInnerShadow(layer) || effects.HasStroke(layer) ||
         effects.HasActiveBevel(layer) ||
         (effects.HasVisibleInnerEffects(layer) && !layer.GetSettings().GetBlendInterior());
}

void PaintEffectsBeneath(const EffectLayout& layout, ImageTile& tile) {
  DrawEffectsBehindLayer(layout, tile);
  PaintStroke(layout, &StrokeBands::outside, tile);
  if (HasBevelBesideEdge(layout.effects)) DrawBevel(layout, nullptr, &tile, true);
}

void PaintEffectsInside(const EffectLayout& layout, ImageTile& tile) {
  if (!layout.layer.GetSettings().GetBlendInterior()) DrawInnerEffects(layout, tile);
  DrawInnerShadow(layout, tile);
  PaintStroke(layout, &StrokeBands::inside, tile);
  if (HasBevelBesideEdge(layout.effects)) DrawBevel(layout, &tile, nullptr, false);
}

void PaintEffectsAbove(const EffectLayout& layout, ImageTile& tile) {
  PaintStroke(layout, &StrokeBands::centered, tile);
  DrawEmbossOuterPart(layout, tile);
}
