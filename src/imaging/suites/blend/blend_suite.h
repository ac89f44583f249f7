// Blends planes of 8-bit samples: layer modes, mixing under masks, and the coverage of what is blended.
//
// Rectangles are given as in `MemorySuite`. A mask weighs each sample, 0 leaves the destination as it is; an opacity
// weighs them all. Alpha planes that a procedure changes to shares then serve as masks for the colour planes.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/blend_mode.h"
#include "imaging/suites/suite_table.h"

// One plane blended into another. Without a source the constant is blended; without a mask all counts. Steps are the
// signed distances in bytes between the samples of a row.
struct BlendParams {
  int32_t version = 2;  // others are ignored
  int32_t rows = 0;
  int32_t columns = 0;
  const uint8_t* source = nullptr;
  ptrdiff_t source_row_bytes = 0;
  ptrdiff_t source_step = 1;
  uint8_t constant = 0;
  uint8_t* destination = nullptr;
  ptrdiff_t destination_row_bytes = 0;
  ptrdiff_t destination_step = 1;
  const uint8_t* mask = nullptr;
  ptrdiff_t mask_row_bytes = 0;
  ptrdiff_t mask_step = 1;
  uint8_t opacity = 255;
};

using BlendProcedure = void (*)(const BlendParams&);

// Red, green and blue together, for the modes that can't work plane by plane. Without a source the constant is blended.
struct ColorBlendParams {
  int32_t rows = 0;
  int32_t columns = 0;
  std::array<const uint8_t*, 3> source{};
  ptrdiff_t source_row_bytes = 0;
  std::array<uint8_t, 3> constant{};
  std::array<uint8_t*, 3> destination{};
  ptrdiff_t destination_row_bytes = 0;
  const uint8_t* mask = nullptr;
  ptrdiff_t mask_row_bytes = 0;
};

namespace BlendSuite {

// What blends one plane under a mode; null for pass through and unknown modes. Hue, saturation, colour and luminosity
// answer normal, since `BlendColors` does their work.
BlendProcedure ProcedureFor(BlendMode mode);

// Hue, saturation, colour, luminosity, saturate and desaturate; other modes do nothing. The last two read no source.
void BlendColors(BlendMode mode, const ColorBlendParams& params);

// --- Mixing

// Each sample times `value` / 255.
void ScaleByConstant8(uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, uint8_t value);

// Moves the destination towards the source by the mask.
void MixMasked8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
void MixConstMasked8(uint8_t constant, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                     ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);

// Copies where the mask is 128 or more.
void CopyThroughMask8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
void FillThroughMask8(uint8_t constant, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);

// Destination and source joined sample by sample.
void Max8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
          ptrdiff_t destination_row_bytes);
void Min8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
          ptrdiff_t destination_row_bytes);
void Multiply8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
               ptrdiff_t destination_row_bytes);
void Screen8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
             ptrdiff_t destination_row_bytes);
void Difference8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                 ptrdiff_t destination_row_bytes);

// Sum or difference, divided by `scale` / 1000 (at least 1), plus `offset`, and cut to 0 to 255.
void AddScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, int32_t scale = 1000, int32_t offset = 0);
void SubtractScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t scale = 1000,
                     int32_t offset = 0);

// --- Coverage

// The destination's alpha becomes the union of both; the source's becomes its share of it when it lies on top.
void AlphaUnion8(uint8_t* source_alpha, uint8_t* destination_alpha, int32_t rows, int32_t columns,
                 ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);
// The same for a source that goes beneath the destination.
void AlphaUnionUnder8(uint8_t* source_alpha, uint8_t* destination_alpha, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// Takes `amount` away from the alpha; `amount` becomes 255 where nothing is left of it, else 0.
void AlphaErase8(uint8_t* amount, uint8_t* alpha, int32_t rows, int32_t columns, ptrdiff_t amount_row_bytes,
                 ptrdiff_t alpha_row_bytes);

// Mixes by the mask, which becomes the source's share of each new value.
void MixWithShare8(const uint8_t* source, uint8_t* destination, uint8_t* mask, int32_t rows, int32_t columns,
                   ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);

// `x` becomes the maximum of both; the ratios tell how much of it each had. The flags are set, never cleared, when
// `x` or `y` was the smaller one anywhere and its colours need scaling.
void MaxMergeRatios8(uint8_t* x, const uint8_t* y, uint8_t* x_ratio, uint8_t* y_ratio, int32_t rows, int32_t columns,
                     ptrdiff_t x_row_bytes, ptrdiff_t y_row_bytes, ptrdiff_t ratio_row_bytes, bool& x_needs_scaling,
                     bool& y_needs_scaling);

// Colours matted with black, white or mid-grey by their alpha.
void ScaleTowardZero8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
void ScaleTowardFull8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
void ScaleTowardCentre8(const uint8_t* source, uint8_t* destination, const uint8_t* mask, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);

// The way back: colours freed from black, white or mid-grey.
void DividePlanes8(const uint8_t* matted, uint8_t* destination, const uint8_t* alpha, int32_t rows, int32_t columns,
                   ptrdiff_t matted_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes);
void DivideComplement8(const uint8_t* matted, uint8_t* destination, const uint8_t* alpha, int32_t rows, int32_t columns,
                       ptrdiff_t matted_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes);
void DivideSigned8(const uint8_t* matted, uint8_t* destination, const uint8_t* alpha, int32_t rows, int32_t columns,
                   ptrdiff_t matted_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t alpha_row_bytes);

// Turns coverage into 0 or 255 by noise that depends on the position in the picture: `y` and `x` are those of the
// plane's first sample.
void Dissolve8(uint8_t* plane, int32_t y, int32_t x, int32_t rows, int32_t columns, ptrdiff_t row_bytes);

// 255 where the source is at least `threshold`, else 0; `invert` exchanges the two.
void Threshold8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, uint8_t threshold, bool invert);

// --- Blending ranges: coverage times the weight that a table gives to a value

void BlendRangeWeight8(const uint8_t* value, uint8_t* coverage, int32_t rows, int32_t columns,
                       ptrdiff_t value_row_bytes, ptrdiff_t coverage_row_bytes, const uint8_t weights[256]);
// The weight acts as far as the mask says; without a mask fully.
void BlendRangeWeightMasked8(const uint8_t* value, uint8_t* coverage, const uint8_t* mask, int32_t rows,
                             int32_t columns, ptrdiff_t value_row_bytes, ptrdiff_t coverage_row_bytes,
                             ptrdiff_t mask_row_bytes, const uint8_t weights[256]);
// The value is the luminance of three planes, times their alpha where there is one. Alpha and mask may be null.
void BlendRangeWeightGray8(const std::array<const uint8_t*, 3>& colors, const uint8_t* alpha, uint8_t* coverage,
                           const uint8_t* mask, int32_t rows, int32_t columns, ptrdiff_t color_row_bytes,
                           ptrdiff_t coverage_row_bytes, ptrdiff_t mask_row_bytes, const uint8_t weights[256]);

// Code "blnd", 283 slots.
SuiteTable Table();

}  // namespace BlendSuite
