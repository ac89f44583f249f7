/*
 * Binds the public names of the 8-bit blend modes to the functions that run them, and finds such a
 * function for a `BlendMode`. Normal, multiply and screen go through small wrappers that try a
 * cheaper way before `BlendPlane8`; the other formulas go there at once. Blending by a table or in
 * linear light has helpers of its own. Records come in by const reference, so a wrapper that
 * changes one works on a copy.
 */
#include "imaging/suites/blend/blend_entries.h"

#include "imaging/suites/blend/blend_modes8.h"
#include "imaging/suites/blend/blend_runs.h"
#include "imaging/suites/blend/blend_suite.h"
#include "platform/lookup.h"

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
    // Fading towards 255, which is neutral for multiplying, stands in for the opacity: 100 at
    // opacity 128 becomes about 177. The opacity must then be 255, or the constant would be faded
    // twice. A mask still weighs each sample.
    p.constant = Lerp8(255, p.constant, p.opacity);
    p.opacity = 255;
  }
  BlendPlane8<Multiply>(p);
}

void BlendScreen(const BlendParams& params) {
  BlendParams p = params;
  if (p.source == nullptr && p.opacity != 0) {
    // The neutral value is 0 here, so 200 at opacity 128 becomes 100. With a source the opacity
    // stays, as there is no single value to fade.
    p.constant = Mul8(p.constant, p.opacity);
    p.opacity = 255;
  }
  BlendPlane8<Screen>(p);
}

}  // namespace

// Binding a reference to a function is constant initialization, so static initializers elsewhere
// can already call through these names.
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
// This and `BlendDesaturate8` ignore the record's source, as their formulas derive from
// `WithoutSource`.
BlendEntry<BlendParams>& BlendSaturate8 = BlendPlane8<Saturate>;
BlendEntry<BlendParams>& BlendDesaturate8 = BlendPlane8<Desaturate>;
BlendEntry<BlendParams>& BlendExclusion8 = BlendPlane8<Exclusion>;
BlendEntry<BlendParams>& BlendColorDodge8 = BlendPlane8<ColorDodge>;
BlendEntry<BlendParams>& BlendColorBurn8 = BlendPlane8<ColorBurn>;
// `ProcedureFor` has no row for this mode or for `BlendAddCentred8`.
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

// Normal, multiply and screen skip their wrappers here, so rounding may differ by a level from a
// constant faded first. The other names share the functions bound above. A neutral constant still
// ends the call in `BlendPlane8`.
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
  // The table needs 65536 bytes, a row of 256 destinations for each source: s = 2 and d = 10 read
  // entry 522. It holds results at full weight, and the weight mixes them in afterwards. A mode
  // that fades its source comes out differently: for d = 100, s = 200 and k = 128, `Difference`
  // gives 0, but a table entry of 100 gives 100.
  BlendByFormula(p, [results](uint8_t d, uint8_t s, uint8_t k) { return Lerp8(d, results[s * 256 + d], k); });
}

void BlendNormalGamma8(const BlendParams& p) { BlendInLinearLight(p, BlendNormal); }

BlendProcedure ProcedureFor(BlendMode mode) {
  using enum BlendMode;
  // The first eight modes share the normal blend. Hue, saturation, color and luminosity depend on
  // all channels of a pixel together, while a record has a single destination plane.
  constexpr std::pair<BlendMode, BlendProcedure> kProcedures[] = {
      {kNormal, BlendNormal},
      {kHue, BlendNormal},
      {kSaturation, BlendNormal},
      {kColor, BlendNormal},
      {kLuminosity, BlendNormal},
      {kClear, BlendNormal},
      {kReplace, BlendNormal},
      {kBehind, BlendNormal},
      {kDarken, BlendPlane8<Darken>},
      {kLighten, BlendPlane8<Lighten>},
      {kMultiply, BlendMultiply},
      {kScreen, BlendScreen},
      {kDissolve, BlendPlane8<Dissolve>},
      {kDodgeShadows, BlendPlane8<DodgeShadows>},
      {kDodgeMidtones, BlendPlane8<DodgeMidtones>},
      {kDodgeHighlights, BlendPlane8<DodgeHighlights>},
      {kBurnShadows, BlendPlane8<BurnShadows>},
      {kBurnMidtones, BlendPlane8<BurnMidtones>},
      {kBurnHighlights, BlendPlane8<BurnHighlights>},
      {kOverlay, BlendPlane8<Overlay>},
      {kHardLight, BlendPlane8<HardLight>},
      {kSoftLight, BlendPlane8<SoftLight>},
      {kDesaturate, BlendPlane8<Desaturate>},
      {kSaturate, BlendPlane8<Saturate>},
      {kDifference, BlendPlane8<Difference>},
      {kExclusion, BlendPlane8<Exclusion>},
      {kColorDodge, BlendPlane8<ColorDodge>},
      {kColorBurn, BlendPlane8<ColorBurn>},
      {kLinearBurn, BlendPlane8<LinearBurn>},
      {kLinearDodge, BlendPlane8<LinearDodge>},
      {kLinearLight, BlendPlane8<LinearLight>},
      {kVividLight, BlendPlane8<VividLight>},
      {kPinLight, BlendPlane8<PinLight>},
      {kHardMix, BlendPlane8<HardMix>},
  };
  return platform::LookUp(kProcedures, mode);
}

}  // namespace BlendSuite
