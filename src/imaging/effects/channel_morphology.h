#pragma once

#include <cstdint>

#include "imaging/core/pixels/channel.h"

class LProgressScope;

// Widens a mask: each pixel becomes the brightest one within a square of `radius` pixels around it. What would reach
// beyond the channel's bounds is cut off, and the bounds shrink to what is left.
void SpreadChannel(Tamarind::Channel& channel, int32_t radius, LProgressScope* progress = nullptr);
