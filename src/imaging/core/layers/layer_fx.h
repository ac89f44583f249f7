#pragma once

#include <cstdint>

#include "foundation/regions/grect.h"

// The effects of a layer: shadows, glows, strokes and their kin. The editor hands its documents over with all effects
// drawn, so this is the empty set for now. Layers, frames and the renderer ask it all the same.
class CLayerFX {
 public:
  // Off, it hides all effects and leaves their settings alone.
  bool GetMasterSwitch() const { return master_switch_; }
  void SetMasterSwitch(bool on) { master_switch_ = on; }

  bool HasAnyEffect() const { return false; }     // one is part of the style, on or off
  bool HasActiveEffect() const { return false; }  // one is on, whatever the master switch says

  // `bounds` grown by the reach of the effects that paint outside the layer, or inside it. The image's light comes
  // from `global_angle`, in degrees. An empty rectangle stays as it is.
  GRect GetOuterBounds(const GRect& bounds, [[maybe_unused]] int32_t global_angle) const { return bounds; }
  GRect GetInnerBounds(const GRect& bounds, [[maybe_unused]] int32_t global_angle) const { return bounds; }

  // Whether a gradient is laid out along the bounds of the layer's content.
  bool HasLayerAlignedEffect() const { return false; }
  // What such gradients repaint when those bounds change; a stroke is drawn around `stroked`.
  GRect GetAlignedEffectsChange([[maybe_unused]] const GRect& old_bounds, [[maybe_unused]] const GRect& new_bounds,
                                [[maybe_unused]] const GRect& stroked) const {
    return {};
  }

  GRect GetBoundsWithEffects(const GRect& bounds) const { return bounds; }
  bool RendersSame(const CLayerFX&) const { return true; }

  friend bool operator==(const CLayerFX&, const CLayerFX&) = default;

 private:
  bool master_switch_ = true;
};
