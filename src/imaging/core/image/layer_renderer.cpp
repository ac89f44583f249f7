/*
 * Keeps the one installed LayerRenderer, which has to be set before it is fetched and to outlive
 * its use, and works out how far a visible layer reaches with its floating pieces.
 */
#include "imaging/core/image/layer_renderer.h"

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"

namespace {

const LayerRenderer* layer_renderer = nullptr;  // set at start-up

}  // namespace

void SetLayerRenderer(const LayerRenderer* renderer) { layer_renderer = renderer; }

const LayerRenderer& GetLayerRenderer() {
  NanoTrellis::Require(layer_renderer != nullptr);
  return *layer_renderer;
}

GRect GetLayerVisibleBounds(const CLayer& layer, bool with_effects) {
  if (!layer.IsVisible()) return {};
  const GRect own = with_effects ? layer.GetBoundsWithEffects() : layer.GetMaskedBounds();
  const GRect floating = GetFloatingArea(layer);
  // An empty floating area skips the effects, so they can't add bounds around nothing.
  return own.Union(with_effects && !floating.IsEmpty() ? layer.GetEffectsBounds(floating) : floating);
}

GRect GetFloatingArea(const CLayer& layer) {
  GRect area;
  layer.GetImage()->AdjustLayerBounds(area, layer.GetLayerID());
  layer.GetImage()->AdjustLayerMaskBounds(area, layer.GetLayerID());
  return area;
}
