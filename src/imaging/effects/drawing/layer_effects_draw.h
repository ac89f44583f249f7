// The effects of a layer in the groups in which a renderer needs them. Each group is blended into all of the tile that
// it is given, with its own modes and opacities; in which order they lie is the caller's choice. Nothing is drawn
// unless the layer shows its effects.
//
// Inner effects, overlays and both parts of a bevel know nothing of the layer's edge: the caller limits them by its
// shape. A shape that nothing limits casts its shadow everywhere. No pixel depends on how the picture is cut into
// tiles, but each tile reads the effects' margin anew: large tiles are faster. All of this may run on several threads.
#pragma once

#include "imaging/effects/drawing/effect_layout.h"

class LProgressScope;

namespace Tamarind {
class ChannelBuffer;
class ImageTile;
}  // namespace Tamarind

// The drop shadow if the layer conceals it, and over it the outer glow.
void DrawEffectsBehindLayer(const EffectLayout& layout, Tamarind::ImageTile& tile, LProgressScope* progress = nullptr);
// The drop shadow if it shows through the layer.
void DrawUnconcealedShadow(const EffectLayout& layout, Tamarind::ImageTile& tile, LProgressScope* progress = nullptr);
void DrawInnerShadow(const EffectLayout& layout, Tamarind::ImageTile& tile, LProgressScope* progress = nullptr);
// Pattern, gradient and colour overlay; then the satin, under a glow from the edge and over one from the centre.
void DrawInnerEffects(const EffectLayout& layout, Tamarind::ImageTile& tile, LProgressScope* progress = nullptr);

// Either tile may be null; a part that the style lacks isn't drawn. With `outer` the outer part fades out with the
// relief, as it must on a backdrop, where flat ground is to stay as it is.
void DrawBevel(const EffectLayout& layout, Tamarind::ImageTile* inner_tile, Tamarind::ImageTile* outer_tile, bool outer,
               LProgressScope* progress = nullptr);
// The outer part of the style "emboss", which runs across the layer's edge in one piece.
void DrawEmbossOuterPart(const EffectLayout& layout, Tamarind::ImageTile& tile, LProgressScope* progress = nullptr);

// Where a stroke lies. Each buffer that is given is filled over its own bounds, with 0 if the stroke has no such part.
struct StrokeBands {
  Tamarind::ChannelBuffer* outside = nullptr;   // with all of the shape: it belongs beneath the layer
  Tamarind::ChannelBuffer* inside = nullptr;    // with what lies around the shape: the caller limits it
  Tamarind::ChannelBuffer* centered = nullptr;  // both halves in one; a logic error unless the stroke is centred
};

// Paints the *whole* tile, if there is one, and hands the bands back: give it a copy, and merge that through them. The
// bands have the tile's bounds. False when there is no stroke in them; then the tile is as it was.
bool DrawStroke(const EffectLayout& layout, Tamarind::ImageTile* tile, const StrokeBands& bands,
                LProgressScope* progress = nullptr);
