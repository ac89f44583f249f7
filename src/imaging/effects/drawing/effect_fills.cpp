/*
 * Works out where gradients and patterns lie and paints them, along with plain colours, into
 * tiles, arrays and buffers. PlaceGradient and PlacePattern first turn an effect's settings into
 * geometry; the processors then capture that by value, so they don't depend on the caller's
 * variables. StBlendWithChannel is the exception, as it keeps a reference to its source.
 * FillWithStrokePaint joins both halves: it chooses a pass for the stroke's paint and hands it to
 * FillRectWithProc, which feeds it full masks chunk by chunk.
 */
#include "imaging/effects/drawing/effect_fills.h"

#include <algorithm>

#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer.h"
#include "imaging/core/styles/kinds/overlay_fx.h"
#include "imaging/core/styles/kinds/stroke_fx.h"
#include "imaging/effects/drawing/mask_steps.h"
#include "imaging/pixels/patterns/pattern_paint.h"
#include "imaging/suites/sample_math.h"

using namespace Tamarind;

FloatRect GetGradientReferenceRect(const CLayer& layer, bool aligned) {
  const GRect rect = aligned ? layer.ComputeBounds(false, true) : layer.GetImage()->GetBounds();
  return {
      .top = double(rect.top), .left = double(rect.left), .bottom = double(rect.bottom), .right = double(rect.right)};
}

GRect GetFullContentBounds(const CLayer& layer) {
  // Empty bounds can still carry coordinates. They all become the default rectangle here, so
  // nothing later is placed by them.
  const GRect bounds = layer.GetContentBounds();
  return bounds.IsEmpty() ? GRect{} : bounds;
}

PlacedGradient PlaceGradient(const GradientPaint& paint, const FloatRect& reference, bool dither) {
  return {paint.gradient,
          {.bounds = reference,
           .style = paint.style,
           .dither = dither,
           .reverse = paint.reverse,
           .angle = paint.angle,
           .scale = PercentToFactor(paint.scale),
           .offset = {.v = paint.offset.y, .h = paint.offset.x}}};
}

PlacedPattern PlacePattern(const PatternPaint& paint, const CLayer& layer) {
  // Only a linked pattern follows the layer's reference point. The phase is added in either case.
  const EffectsPoint anchor = paint.linked ? layer.GetSettings().FXReferencePoint() : EffectsPoint{};
  return {.pattern = paint.pattern,
          .origin = {.x = anchor.x + paint.phase.x, .y = anchor.y + paint.phase.y},
          .scale = PercentToFactor(std::max(paint.scale, kFixedOne))};
}

ImageTileProcessor StGradientFill(const PlacedGradient& paint) {
  return [paint](ImageTile& tile) {
    FillImageTile(paint.gradient, tile, paint.layout);
    return true;
  };
}

ImageTileProcessor StPatternFill(const PlacedPattern& paint) {
  return [paint](ImageTile& tile) {
    FillTileWithPattern(paint.pattern, tile, paint.origin, paint.scale);
    return true;
  };
}

ImageTileProcessor StMaskedColorFill(const Color& color, const Channel& mask) {
  return [color, mask](ImageTile& tile) {
    StScratchChannelBuffer alpha(tile.GetBounds());
    mask.ReadBuffer(alpha, EdgeMode::kRepeat);
    tile.FillFromColor(color, &alpha);
    return true;
  };
}

ChannelTileProcessor StBlendWithChannel(ChannelBuffer& source, uint8_t threshold) {
  // This runs once, before the processor exists, because the processor reads the samples straight
  // from their addresses.
  source.Materialize();
  return [&source, threshold](const GRect& piece, uint8_t* pixels, ptrdiff_t row_bytes) {
    const auto unite = [threshold](uint8_t added, uint8_t& level) {
      // The added coverage takes its share of what is still uncovered, so the sum can't pass 255.
      // For example, 128 over 128 adds about half of the remaining 127 and gives about 192.
      if (added >= threshold) level = uint8_t(level + Mul8(added, uint8_t(255 - level)));
    };
    ForSamples(piece.Height(), piece.Width(), unite, PlaneRows{source.GetAddress(piece.Origin()), source.GetRowBytes()},
               PlaneRows{pixels, row_bytes});
    return true;
  };
}

void FillArrayWithMaskedColor(const Channel& mask, ImageTileArray& pixels, const Color& color) {
  if (mask.IsEmpty()) return;
  pixels.SetBounds(mask.GetBounds());
  pixels.ProcessTiles(mask.GetBounds(), StMaskedColorFill(color, mask));
}

void FillBufferWithPattern(EffectBuffer<uint8_t>& buffer, const PlacedPattern& paint) {
  ChannelBuffer view = MakeChannelView(buffer);
  FillWithWhiteMatte(paint.pattern, view, paint.origin, paint.scale);
  view.Materialize();
}

void FillRectWithProc(CFXProc& pass, const GRect& rect, double distance) {
  // The shift is made once, before the first chunk, so that all chunks see the same placement.
  pass.ShiftGeometry(distance);
  pass.SetBounds(rect);
  ForEachChunk(rect, [&](const GRect& chunk) {
    StScratchChannelBuffer mask(chunk);
    mask.SetConstant(255);
    pass.ProcessTile(mask);
  });
}

void FillWithStrokePaint(const EffectLayout& layout, double distance, ImageTile& tile, LProgressScope* progress) {
  const StrokeFX& stroke = layout.effects.Get<StrokeFX>();
  const EffectBlend blend{stroke.mode, stroke.opacity};
  const auto fill = [&](CFXProc&& pass) { FillRectWithProc(pass, tile.GetBounds(), distance); };
  if (stroke.paint == StrokePaint::kPattern) {
    fill(ApplyPatternFillFXProc(tile, PlacePattern(stroke.pattern, layout.layer), blend, progress));
  } else if (stroke.paint != StrokePaint::kGradient) {
    fill(ApplyFXProc(tile, stroke.color, blend, progress));
  } else if (stroke.gradient.style != GradientStyle::kShapeBurst) {
    // The layout fills in the stroke's reference only for a gradient paint, which this branch has
    // made sure of.
    fill(
        ApplyGradientFillFXProc(tile, PlaceGradient(stroke.gradient, layout.stroke_reference, false), blend, progress));
  }
}
