// Filters that reshape a mask. There is nothing, 0, outside a channel. Each replaces the channel by one over the area
// that it computes; a cancelled filter leaves the channel as it was.
#pragma once

#include <cstdint>

#include "imaging/pixels/tiles/channel.h"

class LProgressScope;

// Each pixel becomes the brightest one within a square of `radius` pixels around it, in `rect` grown by as much and
// cut to `clip`. A radius below 1 changes nothing.
void SpreadChannel(Tamarind::Channel& channel, const GRect& rect, int32_t radius, const GRect& clip,
                   LProgressScope* progress = nullptr);
// Spreads all that isn't 0, cut to the channel's bounds.
void SpreadChannel(Tamarind::Channel& channel, int32_t radius, LProgressScope* progress = nullptr);

// Each pixel becomes the darkest one within `radius` steps along rows and columns, a diamond, in `rect` shrunk by as
// much. A radius below 1 changes nothing.
void ChokeChannel(Tamarind::Channel& channel, const GRect& rect, int32_t radius, LProgressScope* progress = nullptr);

// Any other number is the centre, too.
enum class ChannelStrokePosition : int32_t { kInside = 0, kCentre = 1, kOutside = 2 };

// A ring along the edge of the shape in `rect`; a shape too thin for it stays filled. Answers the ring's rectangle.
// A width below 1 changes nothing.
GRect StrokeChannel(Tamarind::Channel& channel, const GRect& rect, int32_t width, ChannelStrokePosition position,
                    LProgressScope* progress = nullptr);

// Each pixel of `rect` becomes the middle one of the square of `radius` pixels around it.
void MedianChannel(Tamarind::Channel& channel, const GRect& rect, int16_t radius, LProgressScope* progress = nullptr);

// 255 for pixels of at least `high` beside a lower one and for those of at most `low` beside a higher one, else 0, in
// `rect` grown by 1. Answers that rectangle.
GRect LevelEdgesChannel(Tamarind::Channel& channel, const GRect& rect, uint8_t high, uint8_t low,
                        LProgressScope* progress = nullptr);

// Each pixel shines on the others, less by `decay` with every step along rows and columns, in `rect` grown by as far
// as white reaches. A decay of 0 changes nothing.
void DecaySpreadChannel(Tamarind::Channel& channel, const GRect& rect, uint8_t decay,
                        LProgressScope* progress = nullptr);

// A soft band along the line where the mask is half full; about `width` pixels of it are above half. A width below 1
// changes nothing.
void EdgeBandChannel(Tamarind::Channel& channel, const GRect& rect, int16_t width, LProgressScope* progress = nullptr);
