// The pixel loops of colour adjustments, by tables and matrices that the caller prepares.
//
// Templates serve uint8_t and uint16_t. A curve has 256 bytes, or 4097 entries for 16 bits. Where inputs and outputs
// are named apart they may still be the same planes.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace ConversionSuite {

// --- Hue and saturation
//
// Three tables are read at a pixel's hue: its new hue; the factor of its saturation, 256 for 1; and how much lighter it
// gets, which may be null. For 16 bits the circle has 24576 steps, and a table 1537 entries, one for every 16th.

// For bytes the circle has 1530 steps, and a table 1531 entries. A lightness of 8192 leads to the grey of the largest
// sample, -8192 to that of the smallest. The curve comes first. The mask may be null; for 16 bits it may have 8.
template <class Sample, class Mask>
void HueSaturation(Sample* red, Sample* green, Sample* blue, const Mask* mask, const uint16_t* hues,
                   const int16_t* saturations, const Sample* curve, const int16_t* lightnesses, int32_t rows,
                   int32_t columns, ptrdiff_t row_bytes, ptrdiff_t mask_row_bytes);

// For bytes the circle and a table have 1024. A lightness of 255, or 8192 for 16 bits, leads to white, its negative to
// black. The curve is for L; the saturations may be null too.
template <class Sample>
void LabHueSaturation(Sample* l, Sample* a, Sample* b, const uint16_t* hues, const int16_t* saturations,
                      const Sample* curve, const int16_t* lightnesses, int32_t rows, int32_t columns,
                      ptrdiff_t row_bytes);

struct HueTables {
  const uint16_t* hues;
  const int16_t* saturations;
  const int16_t* lightnesses;
};

// The two for bytes as adjustment layers need them: they round where those above shift or cut off, so that yellow stays
// quite yellow and neutral tables change next to nothing.
using ExactHueLoop = void(const std::array<const uint8_t*, 3>& in, const std::array<uint8_t*, 3>& out,
                          const uint8_t* curve, HueTables tables, int32_t rows, int32_t columns,
                          ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
ExactHueLoop HueSaturationExact, LabHueSaturationExact;

// --- Mixing

// Nine ranges have a curve for each of four planes: red, yellow, green, cyan, blue, magenta, whites, neutrals, blacks.
// A pixel goes through those that it belongs to, in proportion. The fourth plane is black ink, and may be null.
template <class Sample>
void SelectiveColor(const Sample* in0, const Sample* in1, const Sample* in2, const Sample* in3, Sample* out0,
                    Sample* out1, Sample* out2, Sample* out3, const Sample* const curves[36], int32_t rows,
                    int32_t columns, ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// A matrix has five entries an output, 1024 for 1: the factors of four inputs, and a constant.
template <class Sample>
void ChannelMixer(const Sample* in0, const Sample* in1, const Sample* in2, Sample* out0, Sample* out1, Sample* out2,
                  const int16_t matrix[15], int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                  ptrdiff_t destination_row_bytes);
// Mixes inks, of which samples hold the inverse.
template <class Sample>
void ChannelMixerCMYK(const Sample* in0, const Sample* in1, const Sample* in2, const Sample* in3, Sample* out0,
                      Sample* out1, Sample* out2, Sample* out3, const int16_t matrix[20], int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
// Doesn't clip. Here a constant of 2048 stands for 1.
void ColorMatrixFloat(const float* in0, const float* in1, const float* in2, float* out0, float* out1, float* out2,
                      const int16_t matrix[15], int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                      ptrdiff_t destination_row_bytes);

// --- Gradient maps
//
// Each output gets its ramp's entry for the pixel's luminance, times the fourth input where there is one. Ramps are as
// for `PaintGradient`. They move the shared noise position even without dither, so they belong to one thread.

template <class Sample>
void GradientMapGray(const Sample* gray, Sample* out, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                     ptrdiff_t destination_row_bytes, bool dither, const uint16_t* ramp);
template <class Sample>
void GradientMapGrayToRGB(const Sample* gray, Sample* out0, Sample* out1, Sample* out2, int32_t rows, int32_t columns,
                          ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool dither,
                          const uint16_t* ramp0, const uint16_t* ramp1, const uint16_t* ramp2);
template <class Sample>
void GradientMapRGB(const Sample* red, const Sample* green, const Sample* blue, Sample* out0, Sample* out1,
                    Sample* out2, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                    ptrdiff_t destination_row_bytes, bool dither, const uint16_t* ramp0, const uint16_t* ramp1,
                    const uint16_t* ramp2);
template <class Sample>
void GradientMapRGBAlpha(const Sample* red, const Sample* green, const Sample* blue, const Sample* alpha, Sample* out0,
                         Sample* out1, Sample* out2, Sample* out3, int32_t rows, int32_t columns,
                         ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, bool dither,
                         const uint16_t* ramp0, const uint16_t* ramp1, const uint16_t* ramp2, const uint16_t* ramp3);

}  // namespace ConversionSuite
