// Where the gradients and patterns of effects lie, and the plain fills that effects need beside their masks.
#pragma once

#include <cstdint>

#include "imaging/core/styles/effect_paints.h"
#include "imaging/effects/drawing/effect_layout.h"
#include "imaging/effects/drawing/gradient_passes.h"
#include "imaging/pixels/tiles/tile_processors.h"

constexpr double PercentToFactor(Fixed percent) { return double(percent) / kHundredPercent; }

// What a gradient spans: the layer, which takes a scan, or its image.
FloatRect GetGradientReferenceRect(const CLayer& layer, bool aligned);
GRect GetFullContentBounds(const CLayer& layer);

PlacedGradient PlaceGradient(const GradientPaint& paint, const FloatRect& reference, bool dither);
PlacedPattern PlacePattern(const PatternPaint& paint, const CLayer& layer);  // at a scale of at least 1 %

// Processors that fill every plane of the tiles that they are given.
Tamarind::ImageTileProcessor StGradientFill(const PlacedGradient& paint);
Tamarind::ImageTileProcessor StPatternFill(const PlacedPattern& paint);
Tamarind::ImageTileProcessor StMaskedColorFill(const Tamarind::Color& color, const Tamarind::Channel& mask);

// The union of two coverages, where that of `source` is at least `threshold`. The source must hold the tiles and
// outlive the processor.
Tamarind::ChannelTileProcessor StBlendWithChannel(Tamarind::ChannelBuffer& source, uint8_t threshold);

// The array takes the bounds of the mask, and the mask as its alpha. An empty mask leaves it alone.
void FillArrayWithMaskedColor(const Tamarind::Channel& mask, Tamarind::ImageTileArray& pixels,
                              const Tamarind::Color& color);
void FillBufferWithPattern(EffectBuffer<uint8_t>& buffer, const PlacedPattern& paint);  // its grey, over white

// Gives the pass a full mask over `rect`, after shifting its geometry by `distance`.
void FillRectWithProc(CFXProc& pass, const GRect& rect, double distance = 0);

// Blends the paint of the layer's stroke into all of the tile; a gradient spans `distance` more on every side than the
// layout says. A shape burst paints nothing here, since it needs the distances from the edge.
void FillWithStrokePaint(const EffectLayout& layout, double distance, Tamarind::ImageTile& tile,
                         LProgressScope* progress);
