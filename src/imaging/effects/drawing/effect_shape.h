// The shape of a layer, from which all of its effects start.
#pragma once

#include <cstdint>
#include <optional>

#include "imaging/effects/contour_mapping.h"
#include "imaging/effects/effect_buffer.h"

class CLayer;

namespace Tamarind {
class Channel;
class ChannelBuffer;
}  // namespace Tamarind

// How strongly a layer covers each pixel: its transparency times its layer mask and its vector mask, as far as its
// settings let them shape the effects, and 255 where none does. A mask that hides effects is no part of it.
//
// Making one scans the layer for its bounds; afterwards it only reads, on any thread. The layer must belong to an
// image, outlive this and stay as it is.
class EffectShapeSource {
 public:
  explicit EffectShapeSource(const CLayer& layer);

  void GetShape(Tamarind::ChannelBuffer& buffer) const;  // over its bounds; may leave it constant
  EffectBuffer<uint8_t> GetShape(const GRect& rect) const;
  // The part of a rectangle outside which the shape is 0.
  GRect GetShapeBounds(const GRect& rect) const { return bounds_ ? rect.Intersection(*bounds_) : rect; }

 private:
  std::optional<GRect> FindBounds() const;

  const CLayer& layer_;
  bool apply_layer_mask_;
  bool apply_vector_mask_;
  bool use_transparency_;
  std::optional<GRect> bounds_;  // none when nothing limits the shape
};

// Clips a rectangle to the pixels of a channel that aren't 0; an empty one stays.
void IntersectWithChannelContent(GRect& rect, const Tamarind::Channel& channel);

// The shape, moved by `offset`, over `area`: blurred when there is a size, and taken through the contour if one is
// given.
EffectBuffer<uint16_t> MakeShapeEffectBuffer(const EffectShapeSource& shape, const GRect& area, GPoint offset,
                                             int32_t blur_size, bool antialias, std::optional<ContourTable> contour);
