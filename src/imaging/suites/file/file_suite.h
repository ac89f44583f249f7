// What readers and writers of picture files need: predictors, samples of odd sizes, small floats, and tests of whole
// buffers. PackBits is in `packbits.h`. Rectangles are given as in `MemorySuite`.
#pragma once

#include <cstddef>
#include <cstdint>

#include "imaging/suites/suite_table.h"

namespace FileSuite {

// Bytes for a file's buffer, 1024 to 65536; a `preferred` size below 0 asks for the largest that `memory` allows.
int32_t ChooseBufferSize(int32_t preferred, int32_t memory);

// --- Predictors, in place; the rows lie one behind the other

// Each sample becomes its difference from that of the pixel before, and back. For uint8_t and uint16_t.
template <class Sample>
void DifferenceRows(Sample* samples, int32_t rows, int32_t columns, int32_t samples_per_pixel);
template <class Sample>
void UndifferenceRows(Sample* samples, int32_t rows, int32_t columns, int32_t samples_per_pixel);

// Sorts the bytes of each row by their significance, the highest first, and takes differences. `scratch` holds a row.
void FloatPredictorEncode(uint8_t* bytes, int32_t rows, int32_t columns, int32_t samples_per_pixel,
                          int32_t bytes_per_sample, uint8_t* scratch);
void FloatPredictorDecode(uint8_t* bytes, int32_t rows, int32_t columns, int32_t samples_per_pixel,
                          int32_t bytes_per_sample, uint8_t* scratch);

// --- Packed samples, the first in the highest bits

// Takes every `sample_step`th sample of 1, 2 or 4 bits from `first_sample` on; `scale` stretches them to 255.
template <int kBits>
void UnpackSamples(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, int32_t first_sample,
                   int32_t sample_step, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool scale);
template <int kBits>
void UnpackRow(const uint8_t* source, uint8_t* destination, int32_t count, int32_t first_sample) {
  UnpackSamples<kBits>(source, destination, 1, count, first_sample, 1, 0, 0, false);
}
// Stretches to 32768.
void Unpack12Bit(const uint8_t* source, uint16_t* destination, int32_t rows, int32_t columns, int32_t first_sample,
                 int32_t sample_step, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// Samples of 2 or 4 bits; the last byte is filled up with zeros.
template <int kBits>
void PackRow(const uint8_t* source, uint8_t* destination, int32_t count);

// Big-endian words with five bits a colour.
void UnpackRGB555(const uint8_t* words, uint8_t* red, uint8_t* green, uint8_t* blue, int32_t count);
void PackRGB555(const uint8_t* red, const uint8_t* green, const uint8_t* blue, uint8_t* words, int32_t count);

// Doubles each byte of `samples` and adds that of `bits`.
void ShiftInBitPlane(const uint8_t* bits, uint8_t* samples, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
// Turns signed bytes into those around 128, and back.
void FlipSignBit8(uint8_t* samples, ptrdiff_t step, int32_t count);

// --- Floats of other sizes; the steps are in bytes

// A sign, 7 bits of exponent and 16 of mantissa, the lowest byte first.
struct Float24 {
  uint8_t bytes[3];
};

void DoubleToFloatRect(const double* source, float* destination, int32_t rows, int32_t columns,
                       ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                       ptrdiff_t destination_step);
void HalfToFloatRect(const uint16_t* source, float* destination, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                     ptrdiff_t destination_step);
// Ties are rounded away from zero.
void FloatToHalfRect(const float* source, uint16_t* destination, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                     ptrdiff_t destination_step);
void Float24ToFloatRect(const Float24* source, float* destination, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                        ptrdiff_t destination_step);
// Cuts the mantissa; what is too large becomes infinite.
void FloatToFloat24Rect(const float* source, Float24* destination, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t source_step,
                        ptrdiff_t destination_step);

// --- Pixels of four bytes: a filler or opacity, red, green, blue

bool TestEqualChannels(const uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes);      // all are grey
bool TestBlackWhiteChannel(const uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes);  // red: 0 or 255
bool TestFirstByteSet(const uint8_t* pixels, int32_t rows, int32_t columns, ptrdiff_t row_bytes);       // in any pixel

// Finds the opacity of a picture that was drawn twice: over black into `pixels`, over white into the planes, which get
// the colour multiplied by the opacity. `any_transparent` is only ever set, the other two flags only ever cleared.
void SplitMatteAlpha(const uint8_t* pixels, uint8_t* red, uint8_t* green, uint8_t* blue, uint8_t* alpha, int32_t rows,
                     int32_t columns, ptrdiff_t pixel_row_bytes, ptrdiff_t plane_row_bytes, bool& any_transparent,
                     bool& all_gray, bool& all_black_white);

// Code "file", 41 slots.
SuiteTable Table();

}  // namespace FileSuite
