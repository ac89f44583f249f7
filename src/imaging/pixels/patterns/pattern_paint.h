// Repeats a pattern over a tile or a buffer. The pattern's first pixel lands on `origin`; `scale` must be above 0, and
// 1 copies pixels as they are. No pixel depends on how an area is cut into tiles, and any thread may paint.
//
// With `allow_halving`, a scale below 0.5 is reached from a pattern of every second, fourth or eighth pixel, and so on.
#pragma once

#include <cstdint>

#include "imaging/pixels/patterns/effects_point.h"
#include "imaging/pixels/patterns/pattern.h"
#include "imaging/suites/blend_mode.h"

namespace Tamarind {

class ChannelBuffer;
class ImageTile;

// Colours and mask. An empty pattern is transparent white; one of another colour space shows as grey.
void FillTileWithPattern(const VDPattern& pattern, ImageTile& tile, EffectsPoint origin, double scale,
                         bool allow_halving = true);

// One plane. The buffer may end up constant.
void FillChannelWithPattern(const Channel& pattern, ChannelBuffer& buffer, EffectsPoint origin, double scale,
                            bool allow_halving = true);
void FillChannelFromPattern(const VDPattern& pattern, ChannelBuffer& buffer, int channel, EffectsPoint origin,
                            double scale);
void FillWithWhiteMatte(const VDPattern& pattern, ChannelBuffer& buffer, EffectsPoint origin, double scale,
                        bool allow_halving = true);

// Blends the pattern into the tile; through `mask`, if there is one, which has the tile's bounds and stays as it is.
void ApplyPattern(ImageTile& tile, BlendMode mode, uint8_t opacity, const VDPattern& pattern, EffectsPoint origin,
                  double scale, const ChannelBuffer* mask = nullptr);

}  // namespace Tamarind
