#include "imaging/suites/blend/blend_entries.h"

#include "imaging/suites/blend/blend_modes8.h"
#include "imaging/suites/blend/blend_runs.h"
#include "imaging/suites/blend/blend_suite.h"

namespace BlendSuite {
namespace {

using namespace BlendFormula;

void BlendNormal(const BlendParams& p) {
  if (!CopyIfOpaque(p)) BlendPlane8<Normal>(p);
}

// The opacity fades a constant before it is blended, once instead of for each sample.
void BlendMultiply(const BlendParams& params) {
  BlendParams p = params;
  if (p.source == nullptr && p.opacity != 0) {
    p.constant = Lerp8(255, p.constant, p.opacity);
    p.opacity = 255;
  }
  BlendPlane8<Multiply>(p);
}

void BlendScreen(const BlendParams& params) {
  BlendParams p = params;
  if (p.source == nullptr && p.opacity != 0) {
    p.constant = Mul8(p.constant, p.opacity);
    p.opacity = 255;
  }
  BlendPlane8<Screen>(p);
}

}  // namespace

BlendEntry<BlendParams>& BlendNormal8 = BlendNormal;
BlendEntry<BlendParams>& BlendMultiply8 = BlendMultiply;
BlendEntry<BlendParams>& BlendScreen8 = BlendScreen;
BlendEntry<BlendParams>& BlendOverlay8 = BlendPlane8<Overlay>;
BlendEntry<BlendParams>& BlendHardLight8 = BlendPlane8<HardLight>;
BlendEntry<BlendParams>& BlendSoftLight8 = BlendPlane8<SoftLight>;
BlendEntry<BlendParams>& BlendDifference8 = BlendPlane8<Difference>;
BlendEntry<BlendParams>& BlendDarken8 = BlendPlane8<Darken>;
BlendEntry<BlendParams>& BlendLighten8 = BlendPlane8<Lighten>;
BlendEntry<BlendParams>& BlendDissolve8 = BlendPlane8<Dissolve>;
BlendEntry<BlendParams>& BlendSaturate8 = BlendPlane8<Saturate>;
BlendEntry<BlendParams>& BlendDesaturate8 = BlendPlane8<Desaturate>;
BlendEntry<BlendParams>& BlendExclusion8 = BlendPlane8<Exclusion>;
BlendEntry<BlendParams>& BlendColorDodge8 = BlendPlane8<ColorDodge>;
BlendEntry<BlendParams>& BlendColorBurn8 = BlendPlane8<ColorBurn>;
BlendEntry<BlendParams>& BlendLinearBurnOffset8 = BlendPlane8<LinearBurnOffset>;
BlendEntry<BlendParams>& BlendLinearDodge8 = BlendPlane8<LinearDodge>;
BlendEntry<BlendParams>& BlendLinearBurn8 = BlendPlane8<LinearBurn>;
BlendEntry<BlendParams>& BlendLinearLight8 = BlendPlane8<LinearLight>;
BlendEntry<BlendParams>& BlendAddCentred8 = BlendPlane8<AddCentred>;
BlendEntry<BlendParams>& BlendVividLight8 = BlendPlane8<VividLight>;
BlendEntry<BlendParams>& BlendPinLight8 = BlendPlane8<PinLight>;
BlendEntry<BlendParams>& BlendHardMix8 = BlendPlane8<HardMix>;

BlendEntry<BlendParams>& DodgeHighlights8 = BlendPlane8<DodgeHighlights>;
BlendEntry<BlendParams>& DodgeMidtones8 = BlendPlane8<DodgeMidtones>;
BlendEntry<BlendParams>& DodgeShadows8 = BlendPlane8<DodgeShadows>;
BlendEntry<BlendParams>& BurnHighlights8 = BlendPlane8<BurnHighlights>;
BlendEntry<BlendParams>& BurnMidtones8 = BlendPlane8<BurnMidtones>;
BlendEntry<BlendParams>& BurnShadows8 = BlendPlane8<BurnShadows>;

BlendEntry<BlendParams>& BlendNormalGeneral8 = BlendPlane8<Normal>;
BlendEntry<BlendParams>& BlendMultiplyGeneral8 = BlendPlane8<Multiply>;
BlendEntry<BlendParams>& BlendScreenGeneral8 = BlendPlane8<Screen>;
BlendEntry<BlendParams>& BlendOverlayGeneral8 = BlendPlane8<Overlay>;
BlendEntry<BlendParams>& BlendHardLightGeneral8 = BlendPlane8<HardLight>;
BlendEntry<BlendParams>& BlendSoftLightGeneral8 = BlendPlane8<SoftLight>;
BlendEntry<BlendParams>& BlendDifferenceGeneral8 = BlendPlane8<Difference>;
BlendEntry<BlendParams>& BlendDarkenGeneral8 = BlendPlane8<Darken>;
BlendEntry<BlendParams>& BlendLightenGeneral8 = BlendPlane8<Lighten>;
BlendEntry<BlendParams>& BlendDissolveGeneral8 = BlendPlane8<Dissolve>;
BlendEntry<BlendParams>& BlendDesaturateGeneral8 = BlendPlane8<Desaturate>;
BlendEntry<BlendParams>& DodgeHighlightsGeneral8 = BlendPlane8<DodgeHighlights>;
BlendEntry<BlendParams>& DodgeMidtonesGeneral8 = BlendPlane8<DodgeMidtones>;
BlendEntry<BlendParams>& BurnMidtonesGeneral8 = BlendPlane8<BurnMidtones>;
BlendEntry<BlendParams>& BurnShadowsGeneral8 = BlendPlane8<BurnShadows>;

void BlendByTable8(const BlendParams& p) {
  const uint8_t* results = p.result_table;
  if (results == nullptr) return;
  BlendByFormula(p, [results](uint8_t d, uint8_t s, uint8_t k) { return Lerp8(d, results[s * 256 + d], k); });
}

void BlendNormalGamma8(const BlendParams& p) { BlendInLinearLight(p, BlendNormal); }

BlendProcedure ProcedureFor(BlendMode mode) {
  switch (mode) {
    case BlendMode::kNormal:
    case BlendMode::kHue:
    case BlendMode::kSaturation:
    case BlendMode::kColor:
    case BlendMode::kLuminosity:
    case BlendMode::kClear:
    case BlendMode::kReplace:
    case BlendMode::kBehind:
      return BlendNormal;
    case BlendMode::kDarken:
      return BlendPlane8<Darken>;
    case BlendMode::kLighten:
      return BlendPlane8<Lighten>;
    case BlendMode::kMultiply:
      return BlendMultiply;
    case BlendMode::kScreen:
      return BlendScreen;
    case BlendMode::kDissolve:
      return BlendPlane8<Dissolve>;
    case BlendMode::kDodgeShadows:
      return BlendPlane8<DodgeShadows>;
    case BlendMode::kDodgeMidtones:
      return BlendPlane8<DodgeMidtones>;
    case BlendMode::kDodgeHighlights:
      return BlendPlane8<DodgeHighlights>;
    case BlendMode::kBurnShadows:
      return BlendPlane8<BurnShadows>;
    case BlendMode::kBurnMidtones:
      return BlendPlane8<BurnMidtones>;
    case BlendMode::kBurnHighlights:
      return BlendPlane8<BurnHighlights>;
    case BlendMode::kOverlay:
      return BlendPlane8<Overlay>;
    case BlendMode::kHardLight:
      return BlendPlane8<HardLight>;
    case BlendMode::kSoftLight:
      return BlendPlane8<SoftLight>;
    case BlendMode::kDesaturate:
      return BlendPlane8<Desaturate>;
    case BlendMode::kSaturate:
      return BlendPlane8<Saturate>;
    case BlendMode::kDifference:
      return BlendPlane8<Difference>;
    case BlendMode::kExclusion:
      return BlendPlane8<Exclusion>;
    case BlendMode::kColorDodge:
      return BlendPlane8<ColorDodge>;
    case BlendMode::kColorBurn:
      return BlendPlane8<ColorBurn>;
    case BlendMode::kLinearBurn:
      return BlendPlane8<LinearBurn>;
    case BlendMode::kLinearDodge:
      return BlendPlane8<LinearDodge>;
    case BlendMode::kLinearLight:
      return BlendPlane8<LinearLight>;
    case BlendMode::kVividLight:
      return BlendPlane8<VividLight>;
    case BlendMode::kPinLight:
      return BlendPlane8<PinLight>;
    case BlendMode::kHardMix:
      return BlendPlane8<HardMix>;
    case BlendMode::kPassThrough:
      return nullptr;
  }
  return nullptr;
}

}  // namespace BlendSuite
