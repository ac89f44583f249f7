// The separable blend modes by name. "16" blends 16-bit samples under an 8-bit mask, "16M" under a 16-bit one, and "F"
// floating samples. A record without work in it is left alone.
#pragma once

#include <cstdint>

#include "imaging/suites/blend/blend_params.h"

namespace BlendSuite {

template <class Params>
using BlendEntry = void(const Params&);

extern BlendEntry<BlendParams>&BlendNormal8, &BlendMultiply8, &BlendScreen8, &BlendOverlay8, &BlendHardLight8,
    &BlendSoftLight8, &BlendDifference8, &BlendDarken8, &BlendLighten8, &BlendDissolve8, &BlendSaturate8,
    &BlendDesaturate8, &BlendExclusion8, &BlendColorDodge8, &BlendColorBurn8, &BlendLinearBurnOffset8,
    &BlendLinearDodge8, &BlendLinearBurn8, &BlendLinearLight8, &BlendAddCentred8, &BlendVividLight8, &BlendPinLight8,
    &BlendHardMix8;
extern BlendEntry<BlendParams16>&BlendNormal16, &BlendLighten16, &BlendDarken16, &BlendDifference16, &BlendMultiply16,
    &BlendScreen16, &BlendHardLight16, &BlendOverlay16, &BlendLinearDodge16, &BlendLinearBurn16, &BlendLinearLight16,
    &BlendAddCentred16, &BlendPinLight16, &BlendColorDodge16, &BlendColorBurn16, &BlendExclusion16, &BlendVividLight16,
    &BlendHardMix16, &BlendSoftLight16, &ThresholdCopy16;
extern BlendEntry<BlendParams16M>&BlendNormal16M, &BlendLighten16M, &BlendDarken16M, &BlendDifference16M,
    &BlendMultiply16M, &BlendScreen16M, &BlendHardLight16M, &BlendOverlay16M, &BlendLinearDodge16M, &BlendLinearBurn16M,
    &BlendLinearLight16M, &BlendAddCentred16M, &BlendPinLight16M, &BlendColorDodge16M, &BlendColorBurn16M,
    &BlendExclusion16M, &BlendVividLight16M, &BlendHardMix16M, &BlendSoftLight16M, &BlendSaturate16M,
    &BlendDesaturate16M, &ThresholdCopy16M;
extern BlendEntry<BlendParamsF>&BlendNormalF, &BlendMultiplyF, &BlendDifferenceF, &BlendLightenF, &BlendDarkenF,
    &BlendLinearDodgeF;

// Dodging and burning read no source.
extern BlendEntry<BlendParams>&DodgeHighlights8, &DodgeMidtones8, &DodgeShadows8, &BurnHighlights8, &BurnMidtones8,
    &BurnShadows8;
extern BlendEntry<BlendParams16M>&DodgeHighlights16M, &DodgeMidtones16M, &DodgeShadows16M, &BurnHighlights16M,
    &BurnMidtones16M, &BurnShadows16M;

// The formulas alone: no copy stands in for them, and no constant is faded beforehand.
extern BlendEntry<BlendParams>&BlendNormalGeneral8, &BlendMultiplyGeneral8, &BlendScreenGeneral8, &BlendOverlayGeneral8,
    &BlendHardLightGeneral8, &BlendSoftLightGeneral8, &BlendDifferenceGeneral8, &BlendDarkenGeneral8,
    &BlendLightenGeneral8, &BlendDissolveGeneral8, &BlendDesaturateGeneral8, &DodgeHighlightsGeneral8,
    &DodgeMidtonesGeneral8, &BurnMidtonesGeneral8, &BurnShadowsGeneral8;

// Any mode that the caller has put into the record's table; nothing without one.
void BlendByTable8(const BlendParams& params);

// Mixes in linear light, by the record's two curves; as the normal mode without them.
void BlendNormalGamma8(const BlendParams& params);
void BlendNormalGamma16(const BlendParams16& params);
void BlendNormalGamma16M(const BlendParams16M& params);

struct AddSubtractParams {
  static constexpr int32_t kSubtract = 2;

  int32_t scale = 1000;   // the divisor, in thousandths
  int32_t offset = 0;     // in 8-bit levels
  int32_t operation = 0;  // all but `kSubtract` add
};

// The choice is the process's, and must live while it is used. Without one, or with a scale of 0, nothing is blended.
const AddSubtractParams* SetAddSubtractParams(const AddSubtractParams* params);
extern BlendEntry<BlendParams16>& BlendAddSubtract16;
extern BlendEntry<BlendParams16M>& BlendAddSubtract16M;

}  // namespace BlendSuite
