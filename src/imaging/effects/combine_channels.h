#pragma once

#include <cstdint>

#include "imaging/core/pixels/channel.h"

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

// Every pixel becomes 255 minus itself.
void InvertChannel(Tamarind::Channel& channel);
