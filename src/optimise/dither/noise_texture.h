#pragma once

#include <cstdint>

// 256 x 256 thresholds made by the void-and-cluster method: however many of the lowest are taken, they lie as evenly as
// can be, also across the edges.
extern const uint8_t kNoiseTexture[256 * 256];
