// Converts samples between depths, colours to grey and from their hue, and grey to black and white. Adjustments are in
// `adjustment_kernels.h`, palettes in `indexed_color.h`.
//
// Rectangles are given as in `MemorySuite`; source and destination may be the same planes. 16-bit samples run to 32768,
// floating ones to 1.0. Templates serve uint8_t and uint16_t. Dithering uses the shared noise, and so one thread.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/suites/suite_table.h"

namespace ConversionSuite {

// --- Colours. Pixels have four samples: a filler, which is written as 0, then red, green and blue.

void XRGBToGray(const uint8_t* pixels, uint8_t* gray, int32_t count);

template <class Sample>
void RGBPlanesToGray(const Sample* red, const Sample* green, const Sample* blue, Sample* gray, int32_t rows,
                     int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t gray_row_bytes);

// Luminance times alpha. Serves cyan, magenta, yellow and black as well, all stored with full scale for no ink.
template <class Sample>
void RGBAPlanesToGray(const Sample* red, const Sample* green, const Sample* blue, const Sample* alpha, Sample* gray,
                      int32_t rows, int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t gray_row_bytes);

// Works in place, on pixels of red, green, blue and alpha.
void RGBAToPremultipliedXRGB(uint8_t* pixels, int32_t count);

// These work in place, from hue, saturation, and brightness or lightness. A byte of hue goes round once; 16 bits do so
// at 24576.
void HSBToRGB(uint8_t* pixels, int32_t count);
void HSLToRGB16(uint16_t* pixels, int32_t count);
// The same with a ramp between the primary colours that isn't quite straight.
void HSBToRGBTable(uint8_t* pixels, int32_t count);
void HSLToRGBTable(uint8_t* pixels, int32_t count);

// Each plane gets its table's entry for the middle between the largest and the smallest of the first three samples,
// times the fourth. Tables have 256 entries, or 4097 for 16 bits.
template <class Sample>
void MapByLightness(Sample* p0, Sample* p1, Sample* p2, const Sample* table0, const Sample* table1,
                    const Sample* table2, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
template <class Sample>
void MapByLightnessAlpha(Sample* p0, Sample* p1, Sample* p2, Sample* p3, const Sample* table0, const Sample* table1,
                         const Sample* table2, const Sample* table3, int32_t rows, int32_t columns,
                         ptrdiff_t row_bytes);

// Dithers to the 216 web colours; `scratch` takes all pixels.
void RGBPlanesToWebIndex(const uint8_t* red, const uint8_t* green, const uint8_t* blue, uint8_t* indexes,
                         uint8_t* scratch, int32_t rows, int32_t columns, int32_t row_phase, int32_t column_phase,
                         ptrdiff_t source_row_bytes, ptrdiff_t index_row_bytes);

// Two words of the table for each byte, without gaps between the rows.
void LookupPairs(const uint8_t* source, uint32_t* destination, int32_t rows, int32_t columns,
                 ptrdiff_t source_row_bytes, ptrdiff_t source_step, const uint32_t table[512]);

// --- Black and white; a set bit is black

// The share of white in each block of `factor` x `factor` bits.
void BitmapToGrayReduced(const uint8_t* bits, uint8_t* gray, int32_t rows, int32_t columns, int32_t first_bit,
                         ptrdiff_t bit_row_bytes, ptrdiff_t gray_row_bytes, int32_t factor);

// Writes bytes of 0 and 255. `errors` has 2 * width + 4 cells, 0 at first, and carries on from one band to the next.
// Leaves the noise position as it is.
void GrayToBitmapDiffusion(const uint8_t* gray, uint8_t* destination, int32_t rows, int32_t width, int32_t first_row,
                           ptrdiff_t gray_row_bytes, ptrdiff_t destination_row_bytes, int16_t* errors);

// Fills each row's last byte up with zeros.
void GrayToBitmapOrdered(const uint8_t* gray, uint8_t* bits, int32_t rows, int32_t columns, int32_t first_row,
                         int32_t first_column, ptrdiff_t gray_row_bytes, ptrdiff_t bit_row_bytes);

// Black where the grey and the repeated pattern add up to less than 256.
void GrayToBitmapPattern(const uint8_t* gray, const uint8_t* pattern, uint8_t* bits, int32_t rows, int32_t columns,
                         int32_t pattern_row, int32_t pattern_column, int32_t pattern_rows, int32_t pattern_columns,
                         int32_t first_bit, ptrdiff_t gray_row_bytes, ptrdiff_t pattern_row_bytes,
                         ptrdiff_t bit_row_bytes);

void ReverseBits(int32_t count, uint8_t* bytes);  // within each byte

// --- Depths. Floats outside 0.0 to 1.0 are clipped, and a NaN becomes 0.

void Plane16To8(const uint16_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, bool dither = false);
void FloatToPlane8(const float* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes, bool dither = false);
void FloatToPlane16(const float* source, uint16_t* destination, int32_t rows, int32_t columns,
                    ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool dither = false);
// The three samples of a pixel get the same noise, so that grey stays grey.
void RGB16ToRGB8(const uint16_t* red16, const uint16_t* green16, const uint16_t* blue16, uint8_t* red, uint8_t* green,
                 uint8_t* blue, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes, bool dither = false);

void Plane8To16(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes);
void Plane8ToFloat(const uint8_t* source, float* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                   ptrdiff_t destination_row_bytes);
void Plane16ToFloat(const uint16_t* source, float* destination, int32_t rows, int32_t columns,
                    ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// Converts between any two different depths, with signed distances in bytes between the samples of a row.
template <class Source, class Destination>
void ConvertDepthStepped(const Source* source, Destination* destination, int32_t rows, int32_t columns,
                         ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                         ptrdiff_t destination_step);

// --- Ranges of 16-bit samples, in place; steps count samples

// Stretches samples of 0 to `from_max` to 0 to `to_max`; larger ones become `to_max`. 0 for a `from_max` of 0.
void RescalePlane16(uint16_t* samples, uint16_t from_max, uint16_t to_max, int32_t rows, int32_t columns,
                    ptrdiff_t row_bytes);
void RescalePlane16Stepped(uint16_t* samples, uint16_t from_max, uint16_t to_max, int32_t rows, int32_t columns,
                           ptrdiff_t step, ptrdiff_t row_bytes);

// Cuts samples above 32768 to it.
void ClampPlane16(uint16_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);

// These convert between 0 to 32768 and the whole range of int16_t.
void Unsigned16ToSigned(uint16_t* samples, ptrdiff_t step, int32_t count);
void SignedToUnsigned16(uint16_t* samples, ptrdiff_t step, int32_t count);
void HalvePlane16(uint16_t* samples, ptrdiff_t step, int32_t count);

// Code "conv", 66 slots.
SuiteTable Table();

}  // namespace ConversionSuite
