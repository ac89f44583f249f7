// The masks of shadows and glows. The layer's shape is moved, grown or shrunk, softened, perhaps inverted, taken
// through a contour and roughened by noise.
#pragma once

#include <cstdint>

#include "imaging/core/styles/effect_geometry.h"
#include "imaging/core/styles/kinds/shadow_glow_fx.h"
#include "imaging/effects/drawing/effect_passes.h"
#include "imaging/effects/drawing/effect_shape.h"

// Lengths are limited to 250 pixels.
struct EffectMask {
  GPoint offset{};
  Fixed size = 0;    // of the soft edge
  Fixed spread = 0;  // below 0 it grows the shape, above 0 it shrinks it
  EffectTechnique technique = EffectTechnique::kSofter;
  bool invert_source = false;  // before a distance is measured; a blur doesn't heed it
  bool invert_result = false;
  ContourCurve contour{};
  InputRange range{};
  bool anti_alias = false;
  uint8_t jitter = 0;  // noise that reaches the colours of a gradient, too
  uint8_t noise = 0;   // of the opacity alone
  uint32_t toe = 0;    // the mask fades out with the softened shape where that is below this level
};

EffectMask DescribeMask(const DropShadowFX& shadow, int32_t global_angle);
EffectMask DescribeMask(const InnerShadowFX& shadow, int32_t global_angle);
EffectMask DescribeMask(const OuterGlowFX& glow);
EffectMask DescribeMask(const InnerGlowFX& glow);

// A mask that ends at some distance from the shape is only made that far; the pass hears nothing if it misses the area.
void RenderEffectMask(const EffectShapeSource& shape, const GRect& area, const EffectMask& mask, CFXProc& pass);

// These paint the mask in the effect's colours: into a tile with its mode and opacity, or as a picture of its own.
void ApplyShadowMask(const EffectShapeSource& shape, const EffectMask& mask, const ShadowFX& shadow,
                     Tamarind::ImageTile& tile, LProgressScope* progress);
void ApplyGlowMask(const EffectShapeSource& shape, const EffectMask& mask, const GlowFX& glow,
                   Tamarind::ImageTile& tile, LProgressScope* progress);
void ExtractGlowMask(const EffectShapeSource& shape, const GRect& area, const EffectMask& mask,
                     const Tamarind::Gradient& gradient, Tamarind::ImageTileArray& pixels, LProgressScope* progress);

// The mask as a channel, which is empty when there is none.
Tamarind::Channel GetEffectMask(const EffectShapeSource& shape, const GRect& area, const EffectMask& mask,
                                LProgressScope* progress);
// Adds it to a channel, where it is at least `threshold`.
void BlendEffectMask(const EffectShapeSource& shape, const EffectMask& mask, Tamarind::Channel& channel,
                     uint8_t threshold, LProgressScope* progress);
