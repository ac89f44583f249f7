/*
 * Collects the coverage of a layer's outward effects in one channel: drop shadow, bevel, outer
 * glow and stroke. Each effect in use adds a step, and nothing is drawn until the steps run at the
 * end, all on one layout.
 */
#include "imaging/effects/drawing/effect_footprint.h"

#include "imaging/core/layers/layer.h"
#include "imaging/core/styles/kinds/bevel_fx.h"
#include "imaging/effects/drawing/bevel_driver.h"
#include "imaging/effects/drawing/effect_mask_driver.h"
#include "imaging/effects/drawing/effect_steps.h"
#include "imaging/effects/drawing/stroke_driver.h"

void BlendOuterEffects(const CLayer& layer, Tamarind::Channel& channel, uint8_t threshold, LProgressScope* progress) {
  if (!layer.HasVisibleLayerEffects()) return;
  const EffectLayout layout(layer);
  EffectSteps steps;
  const auto add_mask = [&](const EffectMask& mask) {
    // The mask is captured by value, since the described one is a temporary that is gone when the
    // step runs.
    steps.Add([&, mask](LProgressScope* step) { BlendEffectMask(layout.shape, mask, channel, threshold, step); });
  };

  if (const auto& shadow = layout.effects.Get<DropShadowFX>(); shadow.IsOn())
    add_mask(DescribeMask(shadow, layout.global_angle));
  // An inner bevel covers nothing outside the layer, so it adds no step.
  if (BevelStyle style; layout.effects.GetEffectiveBevelStyle(style) && style != BevelStyle::kInner)
    steps.Add([&](LProgressScope* step) { BlendBevelMasks(layout, channel, threshold, step); });
  if (const auto& glow = layout.effects.Get<OuterGlowFX>(); glow.IsOn()) add_mask(DescribeMask(glow));
  if (const auto& stroke = layout.effects.Get<StrokeFX>();
      stroke.IsOn() && stroke.position != StrokePosition::kInside) {
    steps.Add([&, band = DescribeBand(stroke)](LProgressScope* step) {
      BlendFXProc pass(channel, threshold, step);
      RenderStrokeMask(layout.shape, channel.GetBounds(), band, pass);
    });
  }
  steps.Run(progress);
}
