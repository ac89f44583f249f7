// The last steps of effect masks: the folds of satin, noise, and the way from 16 bits to the bytes of a channel.
#pragma once

#include <cstdint>

#include "imaging/effects/effect_buffer.h"

namespace Tamarind {
class ChannelBuffer;
}

// How much two masks differ; inverted, how much they agree.
void SatinDifference(PlaneRows<const uint16_t> a, PlaneRows<const uint16_t> b, PlaneRows<uint8_t> result, int32_t rows,
                     int32_t columns, bool invert);
// The same for one mask, moved by `offset` and against it. It has that many more samples on every side than the result.
void SatinOffsetDifference(PlaneRows<const uint16_t> mask, PlaneRows<uint8_t> result, int32_t rows, int32_t columns,
                           GPoint offset, bool invert);

// Moves each sample but those of 0 up or down by at most half of `amount`, as its place in the image says.
void AddMaskNoise(EffectBuffer<uint16_t>& mask, int32_t amount);

void CopyHighBytes(PlaneRows<const uint16_t> source, PlaneRows<uint8_t> destination, int32_t rows, int32_t columns);

// These fill all of `channel`; the planes begin at its top-left corner.
void ConvertEffectToChannel(PlaneRows<const uint16_t> effect, Tamarind::ChannelBuffer& channel);
// Where `mask` is below `threshold`, the effect is at most as strong as the mask's share of it: it fades with the mask.
void ConvertEffectToChannelWithToe(uint32_t threshold, PlaneRows<const uint16_t> effect, PlaneRows<const uint16_t> mask,
                                   Tamarind::ChannelBuffer& channel);
