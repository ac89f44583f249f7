// In which order the effects of a layer lie around it. It is that of the layers into which they can be split, from the
// bottom:
//
//   beneath  drop shadow, outer glow, outer stroke, outer bevel
//            the layer, and what is clipped to it
//   inside   overlays, satin and inner glow; inner shadow, inner stroke, inner bevel
//   above    a centred stroke in one piece, emboss
//
// A shadow that shows through the layer is no part of this: it belongs to the backdrop.
#pragma once

#include "imaging/effects/drawing/effect_layout.h"
#include "imaging/pixels/tiles/image_tile.h"

// Whether the layer must be drawn into a copy of the backdrop, which then takes the backdrop's place inside its shape.
bool EffectsNeedIsolation(const CLayer& layer);

// These reach under the layer too, which hides them when it takes their place.
void PaintEffectsBeneath(const EffectLayout& layout, Tamarind::ImageTile& tile);
// These cover the whole tile: the caller limits it to the layer's shape. Without the interior effects that blend as a
// part of the layer, which go onto its content.
void PaintEffectsInside(const EffectLayout& layout, Tamarind::ImageTile& tile);
void PaintEffectsAbove(const EffectLayout& layout, Tamarind::ImageTile& tile);
