// How far each pixel lies from the edge of a shape, by steps to its 24 nearest neighbours. The top of the scale stands
// for `size` and one more pixel; a partly covered pixel begins with a fraction of a step. Sizes are limited to 0 to 250
// pixels. All results cover the bounds of `coverage` less the margin on every side.
#pragma once

#include <cstdint>

#include "imaging/effects/effect_buffer.h"

int32_t GetChamferMargin(int32_t size);

// These measure from transparency into the shape and answer the ramp: the shape shrunk by `size`, with a smooth edge
// of one pixel. Without the seed table a partly covered pixel begins with its share of the whole scale instead.
// `distance` gets the distances themselves, 0 to 255.
EffectBuffer<uint8_t> ChamferDistance16(const EffectBuffer<uint8_t>& coverage, int32_t size, bool use_seed_table,
                                        EffectBuffer<uint8_t>* distance = nullptr);
// A step is a whole number of 255ths here, so that large sizes reach farther than they should, and than the margin.
EffectBuffer<uint8_t> ChamferDistance8(const EffectBuffer<uint8_t>& coverage, int32_t size);

// These measure to both sides: 0 is far outside, half the scale the edge, the full scale far inside.
struct SignedChamferOutputs {
  EffectBuffer<uint16_t>* distance16 = nullptr;
  EffectBuffer<uint8_t>* distance8 = nullptr;
  EffectBuffer<uint8_t>* ramp = nullptr;  // 0 within `size` of the edge, 255 beyond
};
void SignedChamferDistance(const EffectBuffer<uint8_t>& coverage, int32_t size, const SignedChamferOutputs& outputs);
// The edge lies at half coverage, and partly covered pixels are measured like the others.
EffectBuffer<uint16_t> SignedChamferDistanceLinear(const EffectBuffer<uint8_t>& coverage, int32_t size);
