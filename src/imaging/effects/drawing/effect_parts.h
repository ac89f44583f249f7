// One part of a layer's effects as a picture of its own, for turning effects into layers.
#pragma once

#include <cstdint>

#include "imaging/suites/blend_mode.h"

class CLayer;
class LProgressScope;

namespace Tamarind {
class ImageTileArray;
}

enum class EffectPart : int32_t {
  kDropShadow = 0,
  kOuterGlow = 1,
  kOuterStroke = 2,
  kOuterBevelHighlights = 3,
  kOuterBevelShadows = 4,
  kPatternOverlay = 5,
  kColorOverlay = 6,
  kGradientOverlay = 7,
  kSatin = 8,
  kInnerGlow = 9,
  kInnerShadow = 10,
  kInnerStroke = 11,
  kInnerBevelHighlights = 12,
  kInnerBevelShadows = 13,
  kCenteredStroke = 14,
  kEmbossHighlights = 15,
  kEmbossShadows = 16,
  kStrokeEmboss = 17,  // is drawn into the pixels of a stroke; the strokes bring it along
};

// Draws the part from the layer's settings, be its effect on or off, into an empty array with alpha, which gets the
// part's bounds. Inner parts and overlays cover the layer's content bounds: the caller clips them to the layer. `mode`
// and `opacity` become those with which the picture must be blended; kStrokeEmboss and unknown parts leave them alone.
// The layer must belong to an image.
void RenderLayerEffect(const CLayer& layer, EffectPart part, Tamarind::ImageTileArray& pixels, BlendMode& mode,
                       uint8_t& opacity, LProgressScope* progress = nullptr);
