#pragma once

#include <cstdint>

#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/pixels/tiles/image_tile.h"

class CLayer;

// How much of a layer counts in one step of its drawing, pixel by pixel. A layer in the mode "dissolve" turns what it
// has gathered by then into scattered pixels, in each step anew.
class LayerCoverage : public Tamarind::StScratchChannelBuffer {
 public:
  enum class Masks {
    kOwn,     // those that shape the layer, and so its effects
    kGlobal,  // those that hide the layer together with its effects
  };

  LayerCoverage(const CLayer& layer, const GRect& bounds, uint8_t opacity);

  void LimitToTransparencyOf(Tamarind::ImageTile& content);
  void LeaveOutTransparentPixelsOf(const Tamarind::ImageTile& tile);

  // Call one of these two, after the transparency.
  void Dissolve();
  void DissolveAndMask(Masks masks);

 private:
  void LimitToLayerMask();
  void LimitToVectorMask();
  void LimitTo(Tamarind::ChannelBuffer& mask);

  const CLayer& layer_;
};

bool HasGlobalMask(const CLayer& layer);
