#pragma once

#include <cstdint>
#include <span>

#include "platform/png_prediction.h"

// Writes the filter's number and the row as differences from what the filter predicts. `above` is the row before, or
// zeros; `pixel_bytes` is the distance to the same sample of the pixel on the left.
void FilterRow(platform::PngFilter filter, std::span<const uint8_t> row, const uint8_t* above, size_t pixel_bytes,
               uint8_t* filtered);

// How far the bytes are from 0, taken as signed numbers. The less that is, the better differences compress.
uint64_t SumMagnitudes(std::span<const uint8_t> differences);
