#pragma once

#include <cstdint>

#include "imaging/pixels/tiles/channel.h"

// The mean level of the pixels just outside a mask's edge: those below 128 beside one that isn't, counted once for each
// such neighbour; 64 when there are none. They are raised by 128, first along the columns and then along the rows,
// where the raised ones count as inside. Only `rect` is looked at.
int32_t MeasureEdgeLevel(Tamarind::Channel& channel, const GRect& rect);
