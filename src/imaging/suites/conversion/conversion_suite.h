// Converts samples between depths, and colours to grey.
//
// Rectangles are given as in `MemorySuite`; source and destination may be the same planes. 16-bit samples run to 32768,
// floating ones to 1.0.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/suites/suite_table.h"

namespace ConversionSuite {

// Luminance of pixels of four bytes: a filler, red, green, blue.
void XRGBToGray(const uint8_t* pixels, uint8_t* gray, int32_t count);

void RGBPlanesToGray(const uint8_t* red, const uint8_t* green, const uint8_t* blue, uint8_t* gray, int32_t rows,
                     int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t gray_row_bytes);

// Luminance times alpha. Serves cyan, magenta, yellow and black as well, all stored with 255 for no ink.
void RGBAPlanesToGray(const uint8_t* red, const uint8_t* green, const uint8_t* blue, const uint8_t* alpha,
                      uint8_t* gray, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t gray_row_bytes);

void Plane16To8(const uint16_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes);
void Plane8To16(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes);

// What lies outside 0.0 to 1.0 is clipped; a NaN becomes 0.
void FloatToPlane8(const float* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes);

// The same with signed distances in bytes between the samples of a row.
void Plane16To8Stepped(const uint16_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                       ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                       ptrdiff_t destination_step);
void Plane8To16Stepped(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                       ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                       ptrdiff_t destination_step);

// Stretches samples of 0 to `from_max` to 0 to `to_max`; larger ones become `to_max`. 0 for a `from_max` of 0.
void RescalePlane16(uint16_t* samples, uint16_t from_max, uint16_t to_max, int32_t rows, int32_t columns,
                    ptrdiff_t row_bytes);

// Cuts samples above 32768 to it.
void ClampPlane16(uint16_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);

// Code "conv", 66 slots.
SuiteTable Table();

}  // namespace ConversionSuite
