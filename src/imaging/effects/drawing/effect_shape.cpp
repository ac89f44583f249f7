/*
 * Works out how strongly a layer covers each pixel, and softens that into the levels that effects
 * are made from. The constructor settles which of transparency, layer mask and vector mask count
 * and where their product can differ from 0; GetShape then multiplies them for any rectangle,
 * skipping what lies outside. MakeShapeEffectBuffer reads the shape where an offset effect comes
 * from, blurs it and moves the result into place.
 */
#include "imaging/effects/drawing/effect_shape.h"

#include "foundation/exceptions.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/layer.h"
#include "imaging/effects/drawing/mask_steps.h"
#include "imaging/geometry/paths/vector_path.h"
#include "imaging/pixels/tiles/channel_buffer.h"

using namespace Tamarind;

EffectShapeSource::EffectShapeSource(const CLayer& layer) : layer_(layer) {
  NanoTrellis::Require(layer.GetImage() != nullptr);
  const CLayerSettings& settings = layer.GetSettings();
  apply_layer_mask_ = layer.HasEnabledLayerMask() && !settings.GetLayerMaskAsGlobalMask();
  apply_vector_mask_ = layer.HasEnabledVectorMask() && !settings.GetVectorMaskAsGlobalMask();
  use_transparency_ =
      layer.HasPixels() && settings.GetTransparencyShapesLayer() && layer.GetLayerType() != LayerType::kFill;
  // Comes last, as FindBounds reads the three flags.
  bounds_ = FindBounds();
}

// Intersects the rectangles outside which one factor is 0. No value means unlimited, whereas an
// empty rectangle means that the shape is 0 everywhere.
std::optional<GRect> EffectShapeSource::FindBounds() const {
  const CImage& image = *layer_.GetImage();
  std::optional<GRect> bounds;
  const auto limit_to = [&](const GRect& rect) { bounds = bounds ? bounds->Intersection(rect) : rect; };
  if (use_transparency_) {
    GRect content = layer_.GetContentBounds();
    image.AdjustLayerBounds(content, layer_.GetLayerID());
    limit_to(content);
  }
  // With any other default colour the mask still lets the layer show outside its bounds, so they
  // limit nothing.
  if (apply_layer_mask_ && layer_.GetLayerMaskDefaultColor() == 0) {
    GRect mask = layer_.GetLayerMaskBounds();
    image.AdjustLayerMaskBounds(mask, layer_.GetLayerID());
    limit_to(mask);
  }
  // Outside the path the mask is 0 if it starts empty and isn't inverted, or starts filled and is;
  // in the other two cases it covers everything there.
  if (apply_vector_mask_ && layer_.GetVectorMask()->GetBounds().starts_filled == layer_.IsVectorMaskInverted())
    limit_to(layer_.GetVectorMaskBounds(false));
  return bounds;
}

// A factor that waits would be rounded otherwise than pixels are, and whether one waits depends on the rectangle.
void EffectShapeSource::GetShape(ChannelBuffer& buffer) const {
  if (GetShapeBounds(buffer.GetBounds()).IsEmpty()) return buffer.SetConstant(0);
  const CImage& image = *layer_.GetImage();
  buffer.SetConstant(255);
  if (use_transparency_) image.ReadLayerChannel(buffer, layer_, kAlphaChannel);
  if (!apply_layer_mask_ && !apply_vector_mask_) return;

  StScratchChannelBuffer masks(buffer.GetBounds());
  masks.SetConstant(255);
  apply_layer_mask_ ? image.ApplyLayerMasks(masks, layer_, apply_vector_mask_) : layer_.ApplyVectorMask(masks);
  masks.Materialize();
  buffer.Materialize();
  buffer.Multiply(masks);
}

EffectBuffer<uint8_t> EffectShapeSource::GetShape(const GRect& rect) const {
  EffectBuffer<uint8_t> coverage(rect);
  if (const GRect covered = GetShapeBounds(rect); !covered.IsEmpty()) {
    ChannelBuffer part = MakeChannelView(coverage).GetPartForWriting(covered);
    GetShape(part);
    part.Materialize();
  }
  return coverage;
}

void IntersectWithChannelContent(GRect& rect, const Channel& channel) {
  if (!rect.IsEmpty()) rect.IntersectWith(channel.GetNonZeroBounds());
}

EffectBuffer<uint16_t> MakeShapeEffectBuffer(const EffectShapeSource& shape, const GRect& area, GPoint offset,
                                             int32_t blur_size, bool antialias, std::optional<ContourTable> contour) {
  // For an area from x = 0 to 100 and an offset of 10, this reads the shape from -10 to 90, and
  // Offset then moves the levels back onto the area. The contour follows the blur, since it maps
  // the blurred levels.
  EffectBuffer<uint16_t> levels =
      SoftenCoverage([&](const GRect& rect) { return shape.GetShape(rect); },
                     GrowForContour(area, antialias).MovedBy(offset * -1), blur_size, EffectTechnique::kSofter);
  levels.Offset(offset);
  if (contour) ApplyContour(levels, *contour, antialias);
  // Cuts off the margin that GrowForContour added for antialiasing.
  if (antialias) return levels.CopyPart(area);
  return levels;
}
