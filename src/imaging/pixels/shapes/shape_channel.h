// Renders shapes into channels. Progress goes to the current scope.
#pragma once

#include <cstdint>

#include "imaging/geometry/paths/shape.h"
#include "imaging/pixels/tiles/channel.h"

// Draws over the channel's whole bounds.
void RenderShapeIntoChannel(const VDShape& shape, Tamarind::Channel& channel, bool antialias);

// Draws with any sub-samples to a pixel, and a table from their count to the pixel's value. Works within one block of
// scratch memory, and fails for a polygon of which not even a row fits there.
void RenderPolygonIntoChannelBanded(const VDPolygon& polygon, Tamarind::Channel& channel, const VRect& area,
                                    VPoint samples, const uint8_t coverage_table[256]);
