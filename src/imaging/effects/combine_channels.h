#pragma once

#include <cstdint>
#include <functional>

#include "foundation/regions/gregion.h"
#include "imaging/pixels/tiles/channel.h"

class CImage;

// How one mask goes into another; the numbers are those of stored settings.
enum class ChannelCombineMode : int32_t {
  kReplace = 1,
  kAdd = 2,
  kSubtract = 3,
  kIntersect = 4,
};

// Changes `destination` where `source` has pixels; kIntersect changes it everywhere, since there is nothing outside the
// source. The destination keeps its bounds. An unknown mode changes nothing.
void CombineChannels(const Tamarind::Channel& source, Tamarind::Channel& destination, ChannelCombineMode mode);

// Runs a loop over the destination's pixels in `area`, beside those of the source, which are 0 outside it. It may be
// given one pixel for many that are alike.
using ChannelJoinLoop = std::function<void(const uint8_t* source, uint8_t* destination, int32_t count)>;
void JoinChannels(const Tamarind::Channel& source, Tamarind::Channel& destination, const GRect& area,
                  const ChannelJoinLoop& loop);

// Every pixel becomes 255 minus itself.
void InvertChannel(Tamarind::Channel& channel);

// The pixels of `rect` that are brighter than `level`; those outside the channel aren't.
GRegion MakeRegionAboveLevel(const Tamarind::Channel& channel, const GRect& rect, uint8_t level);

// How opaque the image is, with all its layers.
Tamarind::Channel MakeCompositeTransparencyChannel(CImage& image);
