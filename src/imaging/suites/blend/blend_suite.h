// Blends planes of samples: layer modes, mixing under masks, and the coverage of what is blended. The modes by name
// are in `blend_entries.h`, those of whole colours in `color_loops.h`, packed pixels and bits in `matte_loops.h`.
//
// Rectangles are given as in `MemorySuite`. A mask weighs each sample, 0 leaves the destination as it is; an opacity
// weighs them all. Alpha planes that a procedure changes to shares then serve as masks for the colour planes.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "imaging/suites/blend/blend_params.h"
#include "imaging/suites/blend_mode.h"
#include "imaging/suites/suite_table.h"

namespace BlendSuite {

// What blends one plane under a mode; null for pass through and unknown modes. Hue, saturation, colour and luminosity
// answer normal, since `BlendColors` does their work.
BlendProcedure ProcedureFor(BlendMode mode);

// Hue, saturation, colour, luminosity, saturate and desaturate; other modes do nothing. The last two read no source.
void BlendColors(BlendMode mode, const ColorBlendParams& params);

// --- The forms of arguments. Most procedures are one formula in one of them.

template <class Sample>
using ScaleLoop = void(Sample* plane, int32_t rows, int32_t columns, ptrdiff_t row_bytes, Sample factor);

template <class Sample, class... Extra>
using JoinLoop = void(const Sample* source, Sample* destination, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, Extra...);

template <class Sample, class Mask = Sample, class... Extra>
using MaskedLoop = void(const Sample* source, Sample* destination, const Mask* mask, int32_t rows, int32_t columns,
                        ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes,
                        Extra...);

template <class Sample>
using ConstMaskedLoop = void(Sample constant, Sample* destination, const Sample* mask, int32_t rows, int32_t columns,
                             ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);

template <class Sample>
using AdjustLoop = void(Sample* destination, const Sample* mask, int32_t rows, int32_t columns,
                        ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);

// --- Mixing

extern ScaleLoop<uint8_t>& ScaleByConstant8;
extern ScaleLoop<uint16_t>& ScaleByConstant16;
extern ScaleLoop<float>& ScaleF;

// These blend at full weight. The steep sum is 4 * destination + 3 * source, less three times the full scale.
extern JoinLoop<uint8_t>&Max8, &Min8, &Multiply8, &Screen8, &Overlay8, &HardLight8, &SoftLightPlain8, &Difference8,
    &Xor8, &SteepSum8;
extern JoinLoop<uint16_t>&Max16, &Min16, &Multiply16, &Screen16, &SteepSum16;

// These blend with an opacity. The weight of `MixByWeight8` is the other way round: 255 keeps the destination.
extern JoinLoop<uint8_t, uint8_t>&MultiplyOpacity8, &ScreenOpacity8, &OverlayOpacity8, &HardLightOpacity8,
    &SoftLightOpacity8, &MixByWeight8;
extern JoinLoop<uint16_t, uint8_t>&MultiplyOpacity16, &ScreenOpacity16;

// These blend under a mask. To mix is the normal mode; "through" copies where the mask is 128 or more.
extern MaskedLoop<uint8_t>&MixMasked8, &DarkenMasked8, &LightenMasked8, &MultiplyMasked8, &ScreenMasked8,
    &OverlayMasked8, &HardLightMasked8, &SoftLightMasked8, &CopyThroughMask8;
extern MaskedLoop<uint16_t>&MixMasked16, &MultiplyMasked16, &ScreenMasked16;
extern ConstMaskedLoop<uint8_t>&MixConstMasked8, &DarkenConstMasked8, &LightenConstMasked8, &MultiplyConstMasked8,
    &ScreenConstMasked8, &OverlayConstMasked8, &HardLightConstMasked8, &SoftLightConstMasked8, &FillThroughMask8;
extern ConstMaskedLoop<uint16_t>& MixConstMasked16;

// These blend under a mask and with an opacity.
extern MaskedLoop<uint8_t, uint8_t, uint8_t>& MixMaskedOpacity8;
extern MaskedLoop<uint16_t, uint16_t, uint8_t>& MixMaskedOpacity16;

// Mixes the other way round: a mask of 255 keeps the destination, 0 takes the source.
extern MaskedLoop<uint8_t>& MaskedSelect8;
extern MaskedLoop<uint16_t, uint8_t>& MaskedSelect16;
extern MaskedLoop<float, uint8_t>& MaskedSelectF;

// `MixConstMasked8` on each plane.
template <size_t kPlanes>
using FillColorLoop = void(const std::array<uint8_t, kPlanes>& color, const std::array<uint8_t*, kPlanes>& planes,
                           const uint8_t* mask, int32_t rows, int32_t columns, ptrdiff_t row_bytes,
                           ptrdiff_t mask_row_bytes);
extern FillColorLoop<3>& FillConstMasked8x3;
extern FillColorLoop<4>& FillConstMasked8x4;

// Dodging, burning and greying, as strongly as the mask says.
extern AdjustLoop<uint8_t>&BrightenByFactor8, &DarkenByFactor8, &BrightenByCurve8, &DarkenByCurve8, &DesaturatePlane8;
extern AdjustLoop<uint16_t>& DesaturatePlane16;

// Sum or difference, divided by `scale` / 1000, plus `offset`, and cut to the scale. A scale below 1 does nothing.
void AddScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns, ptrdiff_t source_row_bytes,
                ptrdiff_t destination_row_bytes, int32_t scale = 1000, int32_t offset = 0);
void SubtractScaled8(const uint8_t* source, uint8_t* destination, int32_t rows, int32_t columns,
                     ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t scale = 1000,
                     int32_t offset = 0);
void SubtractScaled16(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                      ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t scale = 1000,
                      int32_t offset = 0);

// Fewer than two levels do nothing.
void Posterize16(const uint16_t* source, uint16_t* destination, int32_t rows, int32_t columns,
                 ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, int32_t levels);

// --- Coverage

template <class Sample>
using AlphaLoop = void(Sample* source_alpha, Sample* destination_alpha, int32_t rows, int32_t columns,
                       ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes);

// The destination's alpha becomes the union of both; the source's becomes its share of it when it lies on top, or
// when it goes under the destination.
extern AlphaLoop<uint8_t>&AlphaUnion8, &AlphaUnionUnder8;
extern AlphaLoop<uint16_t>&AlphaUnion16, &AlphaUnionUnder16;

// Takes the source's alpha away from the destination's; the source's becomes full where nothing is left, else 0.
extern AlphaLoop<uint8_t>& AlphaErase8;
extern AlphaLoop<uint16_t>& AlphaErase16;

// Mixes by the mask, which becomes the source's share of each new value.
template <class Sample>
using ShareLoop = void(const Sample* source, Sample* destination, Sample* mask, int32_t rows, int32_t columns,
                       ptrdiff_t source_row_bytes, ptrdiff_t destination_row_bytes, ptrdiff_t mask_row_bytes);
extern ShareLoop<uint8_t>& MixWithShare8;
extern ShareLoop<uint16_t>& MixWithShare16;

// `x` becomes the maximum of both; the ratios tell how much of it each had. The flags are set, never cleared, when
// `x` or `y` was the smaller one anywhere and its colours need scaling.
template <class Sample>
using MaxMergeLoop = void(Sample* x, const Sample* y, Sample* x_ratio, Sample* y_ratio, int32_t rows, int32_t columns,
                          ptrdiff_t x_row_bytes, ptrdiff_t y_row_bytes, ptrdiff_t ratio_row_bytes,
                          bool& x_needs_scaling, bool& y_needs_scaling);
extern MaxMergeLoop<uint8_t>& MaxMergeRatios8;
extern MaxMergeLoop<uint16_t>& MaxMergeRatios16;

// The destination becomes the source, matted with black, white or mid-grey by the mask.
extern MaskedLoop<uint8_t>&ScaleTowardZero8, &ScaleTowardFull8, &ScaleTowardCentre8;
extern MaskedLoop<uint16_t>&ScaleTowardZero16, &ScaleTowardFull16, &ScaleTowardCentre16;
extern MaskedLoop<float>& MultiplyPlanesF;

// The way back: the source freed from black, white or mid-grey.
extern MaskedLoop<uint8_t>&DividePlanes8, &DivideComplement8, &DivideSigned8;
extern MaskedLoop<uint16_t>&DivideAlpha16, &DivideInverted16, &DivideCentred16;

// The same in place, the source being the alpha.
extern JoinLoop<uint8_t>& DivideInPlace8;
using SteppedDivideLoop = void(const uint8_t* alpha, uint8_t* plane, int32_t rows, int32_t columns,
                               ptrdiff_t alpha_row_bytes, ptrdiff_t row_bytes, ptrdiff_t alpha_step, ptrdiff_t step);
extern SteppedDivideLoop &DivideAlpha8, &DivideInverted8, &DivideCentred8;

// The plane times an 8-bit mask. Here the distances between rows count samples, like the steps.
template <class Sample>
using ScaleByMaskLoop = void(const uint8_t* mask, Sample* plane, int32_t rows, int32_t columns, ptrdiff_t mask_row_step,
                             ptrdiff_t row_step, ptrdiff_t mask_step, ptrdiff_t step);
extern ScaleByMaskLoop<uint8_t>& ScaleByMask8;
extern ScaleByMaskLoop<uint16_t>& ScaleByMask16;
extern ScaleByMaskLoop<float>& ScaleByMaskF;
void MultiplyByMask8(const uint8_t* mask, uint8_t* plane, int32_t rows, int32_t columns, ptrdiff_t mask_row_bytes,
                     ptrdiff_t row_bytes, ptrdiff_t mask_step, ptrdiff_t step, bool invert);

template <class Sample, class... Extra>
using IntersectLoop = void(const Sample* a, const Sample* b, Sample* output, int32_t rows, int32_t columns,
                           ptrdiff_t a_row_bytes, ptrdiff_t b_row_bytes, ptrdiff_t output_row_bytes, Extra...);

// The product. The flags invert a, b and the output.
extern IntersectLoop<uint8_t, bool, bool, bool>& MultiplyInverted8;
extern IntersectLoop<uint16_t, bool, bool, bool>& MultiplyInverted16;
extern IntersectLoop<float, bool, bool, bool>& MultiplyInvertedF;

// The minimum of equal masks, and the nearer to their product the more they differ.
extern IntersectLoop<uint8_t>& SoftIntersect8;
extern IntersectLoop<uint16_t>& SoftIntersect16;

// Where the source is 0 the destination becomes 255, or the value given.
extern JoinLoop<uint8_t>& FillWhereZero8;
extern JoinLoop<uint8_t, uint8_t>& SetWhereZero8;
extern JoinLoop<uint16_t, uint16_t>& SetWhereZero16;

// Turns coverage into none or full by noise that depends on the position in the picture: `y` and `x` are those of the
// plane's first sample.
template <class Sample>
using DissolveLoop = void(Sample* plane, int32_t y, int32_t x, int32_t rows, int32_t columns, ptrdiff_t row_bytes);
extern DissolveLoop<uint8_t>& Dissolve8;
extern DissolveLoop<uint16_t>& Dissolve16;

// 0 where the source is below the threshold, else full; the flag exchanges the two.
extern JoinLoop<uint8_t, uint8_t, bool>& Threshold8;
extern JoinLoop<uint16_t, uint16_t, bool>& Threshold16;
extern JoinLoop<float, float, bool>& ThresholdF;

// --- Blending ranges: coverage times the weight of a value, as far as the mask says

// The ends of the rising and of the falling ramp in 8-bit levels, each pair in any order.
struct BlendRangeLimits {
  std::array<int16_t, 2> rising{0, 0};
  std::array<int16_t, 2> falling{255, 255};
};

// When the falling ramp lies below the rising one, the range is all but what is between them.
uint16_t BlendRangeRamp16(int32_t value, int32_t rise_start, int32_t rise_end, int32_t fall_start, int32_t fall_end);

// The weights are a table of 256 at 8 bits, and the limits at 16. Grey is the luminance of three planes, times their
// alpha in the forms that have one. Masks and alphas may be null.
template <class Sample, class Weights>
struct RangeLoops {
  using Colors = const std::array<const Sample*, 3>&;
  using Plain = JoinLoop<Sample, Weights>;
  using Masked = MaskedLoop<Sample, Sample, Weights>;
  using Gray = void(Colors, Sample* coverage, int32_t rows, int32_t columns, ptrdiff_t color_row_bytes,
                    ptrdiff_t coverage_row_bytes, Weights);
  using GrayAlpha = void(Colors, const Sample* alpha, Sample* coverage, int32_t rows, int32_t columns,
                         ptrdiff_t color_row_bytes, ptrdiff_t coverage_row_bytes, Weights);
  using GrayMasked = void(Colors, Sample* coverage, const Sample* mask, int32_t rows, int32_t columns,
                          ptrdiff_t color_row_bytes, ptrdiff_t coverage_row_bytes, ptrdiff_t mask_row_bytes, Weights);
  using GrayAlphaMasked = void(Colors, const Sample* alpha, Sample* coverage, const Sample* mask, int32_t rows,
                               int32_t columns, ptrdiff_t color_row_bytes, ptrdiff_t coverage_row_bytes,
                               ptrdiff_t mask_row_bytes, Weights);
};
using RangeLoops8 = RangeLoops<uint8_t, const uint8_t*>;
using RangeLoops16 = RangeLoops<uint16_t, const BlendRangeLimits&>;

extern RangeLoops8::Plain& BlendRangeWeight8;
extern RangeLoops8::Masked& BlendRangeWeightMasked8;
extern RangeLoops8::Gray& BlendRangeWeightGray8;
extern RangeLoops8::GrayAlpha& BlendRangeWeightGrayAlpha8;
extern RangeLoops8::GrayMasked& BlendRangeWeightGrayMasked8;
extern RangeLoops8::GrayAlphaMasked& BlendRangeWeightGrayAlphaMasked8;
extern RangeLoops16::Plain& BlendRangeWeight16;
extern RangeLoops16::Masked& BlendRangeWeightMasked16;
extern RangeLoops16::Gray& BlendRangeWeightGray16;
extern RangeLoops16::GrayAlpha& BlendRangeWeightGrayAlpha16;
extern RangeLoops16::GrayMasked& BlendRangeWeightGrayMasked16;
extern RangeLoops16::GrayAlphaMasked& BlendRangeWeightGrayAlphaMasked16;

// Code "blnd", 283 slots.
SuiteTable Table();

}  // namespace BlendSuite
