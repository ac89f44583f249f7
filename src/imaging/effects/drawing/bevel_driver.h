// The two masks of bevel and emboss. The softened shape is a relief: it gets a profile and perhaps a texture, is lit,
// taken through the gloss contour and softened again. What is brighter than flat ground is highlight, the rest shadow.
#pragma once

#include <cstdint>

#include "imaging/effects/drawing/effect_layout.h"
#include "imaging/effects/drawing/effect_passes.h"

// The side of the layer's edge that a bevel is drawn for. Both cover the whole relief.
enum class BevelPart {
  kInner,
  kOuter,         // lit from the other side in a pillow emboss; fades out with the relief
  kOuterUnfaded,  // on top of something that limits it, such as a stroke
};

// Draws the layer's bevel, be it on or off. The passes hear nothing if the relief misses the area.
void RenderBevelMasks(const EffectLayout& layout, const GRect& area, BevelPart part, CFXProc& highlight_pass,
                      CFXProc& shadow_pass);

// One of the two as a channel, which is empty when there is none.
Tamarind::Channel RenderBevelMask(const EffectLayout& layout, const GRect& area, BevelPart part, bool highlight,
                                  LProgressScope* progress);

// These paint both with their colours, modes and opacities. The array keeps its bounds and its alpha.
void ApplyBevelMasks(const EffectLayout& layout, BevelPart part, Tamarind::ImageTile& tile, LProgressScope* progress);
void ApplyBevelToArray(const EffectLayout& layout, BevelPart part, Tamarind::ImageTileArray& pixels,
                       LProgressScope* progress);

// Adds both masks of the outer part to a channel, where they are at least `threshold`.
void BlendBevelMasks(const EffectLayout& layout, Tamarind::Channel& channel, uint8_t threshold,
                     LProgressScope* progress);
