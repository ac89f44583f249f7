/*
 * Gathers a layer's effects, shape and light in one place, and works out what its gradients span
 * only where a setting asks for it.
 */
#include "imaging/effects/drawing/effect_layout.h"

#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer.h"
#include "imaging/core/styles/kinds/overlay_fx.h"
#include "imaging/core/styles/kinds/stroke_fx.h"
#include "imaging/effects/drawing/effect_fills.h"

EffectLayout::EffectLayout(const CLayer& source)
    : layer(source),
      effects(source.GetSettings().GetEffects()),
      shape(source),
      global_angle(source.GetImage()->GetGlobalAngle()),
      global_altitude(source.GetImage()->GetGlobalAltitude()) {
  // Only what is in use is worth a scan.
  const GradientFillFX& overlay = effects.Get<GradientFillFX>();
  const StrokeFX& stroke = effects.Get<StrokeFX>();
  if (overlay.IsOn()) overlay_reference = GetGradientReferenceRect(layer, overlay.paint.align);
  // This asks for the paint alone, not whether the stroke is on, so a stroke that is drawn while
  // switched off still finds its reference.
  if (stroke.paint == StrokePaint::kGradient) stroke_reference = GetGradientReferenceRect(layer, stroke.gradient.align);
}
