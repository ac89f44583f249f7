// Sets of effects for tests.
#pragma once

#include <initializer_list>

#include "imaging/core/styles/effects.h"
#include "imaging/pixels/colors/rgb_color_space.h"
#include "imaging/pixels/tiles/image_tile_array.h"

// With their default settings.
inline CLayerFX EffectsWith(std::initializer_list<EffectIndex> switched_on) {
  CLayerFX effects;
  // Effects not listed stay as the default constructor left them.
  for (EffectIndex index : switched_on) effects.SetEffectEnabled(index, true);
  return effects;
}

inline Tamarind::VDPattern MakeFlatPattern(uint8_t gray, bool with_alpha = false) {
  Tamarind::VDPattern pattern;
  // The opacity of 128 matters only with alpha; without it the tile is opaque, so a test can
  // compare both kinds with one grey.
  pattern.SetTile({GRect::FromSize(2, 2), Tamarind::RGBColorSpace::Instance(), gray, 128, with_alpha});
  return pattern;
}
