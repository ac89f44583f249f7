#pragma once

#include "foundation/regions/grect.h"

// The effects of a layer: shadows, glows, strokes and their kin. The editor hands its documents over with all effects
// drawn, so this is the empty set for now. Layers, frames and the renderer ask it all the same.
class CLayerFX {
 public:
  // What a layer that covers `bounds` covers together with its effects.
  GRect GetBoundsWithEffects(const GRect& bounds) const { return bounds; }
  bool RendersSame(const CLayerFX&) const { return true; }

  friend bool operator==(const CLayerFX&, const CLayerFX&) = default;
};
