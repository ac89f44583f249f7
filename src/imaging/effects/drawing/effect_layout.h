#pragma once

#include <cstdint>

#include "imaging/effects/drawing/effect_shape.h"
#include "imaging/geometry/float_rect.h"

class CLayer;
class CLayerFX;

// What the effects of a layer must know of it as a whole. Finding that out scans pixels: make one before the work fans
// out, and share it among the threads. The layer must belong to an image, outlive this and stay as it is.
struct EffectLayout {
  explicit EffectLayout(const CLayer& layer);

  const CLayer& layer;
  const CLayerFX& effects;
  EffectShapeSource shape;
  int32_t global_angle;  // of the image's light, in whole degrees
  int32_t global_altitude;
  FloatRect overlay_reference;  // what the gradient of the overlay spans
  FloatRect stroke_reference;   // and that of the stroke, before the stroke's width is added
};
