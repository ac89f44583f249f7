/*
 * Blends 16-bit samples, whose full scale is 32768, under 8-bit or 16-bit masks. `Blend` turns a
 * formula for one sample into a function for a whole record, and the public names bind to its
 * instances. Under 16-bit masks, normal, multiply and hard light first look for a faster plane
 * loop or a copy, and modes without a source run through `WithConstant`. Adding and subtracting
 * also depend on settings shared by the whole process, which must be set before the call.
 */
#include "imaging/suites/blend/blend_entries.h"
#include "imaging/suites/blend/blend_formulas16.h"
#include "imaging/suites/blend/blend_runs.h"
#include "imaging/suites/blend/blend_suite.h"

namespace BlendSuite {
namespace {

using namespace BlendFormula16;
using ByByte = Modes<uint8_t>;
using ByWord = Modes<uint16_t>;

// The record's type settles `Mask`, and the formula must take a weight of that type. A `ByByte`
// formula under a 16-bit mask would still compile, but keep only the low byte of the weight: 32768
// would become 0.
template <auto kFormula, class Mask>
void Blend(const BasicBlendParams<uint16_t, Mask>& p) {
  BlendByFormula(p, [](uint16_t d, uint16_t s, Mask k) { return kFormula(d, s, k); });
}

template <BlendEntry<BlendParams16M>* kBlend, uint16_t kConstant = 0>
void WithConstant(const BlendParams16M& params) {
  BlendParams16M p = params;
  // Whatever source the caller left in the record is dropped, so the formula gets `kConstant` for
  // every sample.
  p.source = nullptr;
  p.constant = kConstant;
  kBlend(p);
}

// The plane loops take these records. They weigh by the opacity in their own way, which may differ by a level.
bool SuitsPlaneLoops(const BlendParams16M& p) {
  // The row bytes of an absent source or mask don't count. Planes stored bottom-up, with negative
  // row bytes, are left to the formulas.
  return p.HasWork() && p.IsAdjacent() && p.destination_row_bytes >= 0 &&
         (p.source == nullptr || p.source_row_bytes >= 0) && (p.mask == nullptr || p.mask_row_bytes >= 0);
}

void BlendNormal(const BlendParams16M& p) {
  // At opacity 255 the mask alone is the weight, so this loop is passed over for a copy or the
  // plain formula.
  if (p.source != nullptr && p.mask != nullptr && p.opacity != 255 && SuitsPlaneLoops(p)) {
    MixMaskedOpacity16(p.source, p.destination, p.mask, p.rows, p.columns, p.source_row_bytes, p.destination_row_bytes,
                       p.mask_row_bytes, p.opacity);
  } else if (!CopyIfOpaque(p)) {
    Blend<ByWord::Normal>(p);
  }
}

void BlendMultiply(const BlendParams16M& p) {
  if (p.source != nullptr || !p.HasWork()) return Blend<ByWord::Multiply>(p);
  // Fades the constant towards full scale by what the opacity lacks. With a constant of 16384 and
  // a lack of 16384, faded is 16384 + 16384 - 8192 = 24576. At opacity 0, or with a full constant,
  // it is `kFull` and the plane stays as it is.
  const uint16_t lack = kFull - Sample8To16(p.opacity);
  const uint16_t faded = p.constant + lack - Mul15(p.constant, lack);
  if (faded == kFull) return;
  // The formula gets the record unfaded, as it applies the opacity itself.
  if (p.mask != nullptr || !SuitsPlaneLoops(p)) return Blend<ByWord::Multiply>(p);
  ScaleByConstant16(p.destination, p.rows, p.columns, p.destination_row_bytes, faded);
}

void BlendHardLight(const BlendParams16M& params) {
  // Below half, hard light is a multiplication by twice the source, so 4096 becomes 8192 and can
  // use the shortcuts of `BlendMultiply`. The largest doubled value is 32766.
  if (params.source != nullptr || params.constant >= kHalf) return Blend<ByWord::HardLight>(params);
  BlendParams16M doubled = params;
  doubled.constant *= 2;
  BlendMultiply(doubled);
}

// Borrowed from the caller, not copied: changes to the struct show in the next blend.
constinit const AddSubtractParams* add_subtract = nullptr;

template <class Mask>
void AddOrSubtract(const BasicBlendParams<uint16_t, Mask>& p) {
  if (add_subtract == nullptr || add_subtract->scale == 0) return;
  const int32_t scale = add_subtract->scale;
  const int32_t sign = add_subtract->operation == AddSubtractParams::kSubtract ? -1 : 1;
  // Brings 8-bit levels to the 16-bit scale: 255 becomes 32768 and 128 becomes 16448. The product
  // has 64 bits, so no offset overflows it.
  const int64_t offset = (int64_t{add_subtract->offset} * 257 + 1) >> 1;
  BlendByFormula(p, [=](uint16_t d, uint16_t s, Mask k) -> uint16_t {
    // With a scale of 2000 and no offset, 20000 + 10000 gives 15000. A difference may be negative
    // until the offset is added, so clamping comes last.
    const auto target = static_cast<uint16_t>(std::clamp<int64_t>((d + sign * s) * 1000 / scale + offset, 0, kFull));
    // Under a byte the step is truncated towards d, and a weight of 255 lands exactly on the
    // target.
    return sizeof(Mask) == 1 ? d + (target - d) * k / 255 : Mix15(d, target, k);
  });
}

}  // namespace

BlendEntry<BlendParams16>& BlendNormal16 = Blend<ByByte::Normal>;
BlendEntry<BlendParams16>& BlendLighten16 = Blend<ByByte::Lighten>;
BlendEntry<BlendParams16>& BlendDarken16 = Blend<ByByte::Darken>;
BlendEntry<BlendParams16>& BlendDifference16 = Blend<ByByte::Difference>;
BlendEntry<BlendParams16>& BlendMultiply16 = Blend<ByByte::Multiply>;
BlendEntry<BlendParams16>& BlendScreen16 = Blend<ByByte::Screen>;
BlendEntry<BlendParams16>& BlendHardLight16 = Blend<ByByte::HardLight>;
BlendEntry<BlendParams16>& BlendOverlay16 = Blend<ByByte::Overlay>;
BlendEntry<BlendParams16>& BlendLinearDodge16 = Blend<ByByte::LinearDodge>;
BlendEntry<BlendParams16>& BlendLinearBurn16 = Blend<ByByte::LinearBurn>;
BlendEntry<BlendParams16>& BlendLinearLight16 = Blend<ByByte::LinearLight>;
BlendEntry<BlendParams16>& BlendAddCentred16 = Blend<ByByte::AddCentred>;
BlendEntry<BlendParams16>& BlendPinLight16 = Blend<ByByte::PinLight>;
BlendEntry<BlendParams16>& BlendColorDodge16 = Blend<ByByte::ColorDodge>;
BlendEntry<BlendParams16>& BlendColorBurn16 = Blend<ByByte::ColorBurn>;
BlendEntry<BlendParams16>& BlendExclusion16 = Blend<ByByte::Exclusion>;
BlendEntry<BlendParams16>& BlendVividLight16 = Blend<ByByte::VividLight>;
BlendEntry<BlendParams16>& BlendHardMix16 = Blend<ByByte::HardMix>;
BlendEntry<BlendParams16>& BlendSoftLight16 = Blend<ByByte::SoftLight>;
BlendEntry<BlendParams16>& ThresholdCopy16 = Blend<ByByte::ThresholdCopy>;
// The type of the reference selects the instance, here with an 8-bit mask and for
// `BlendAddSubtract16M` with a 16-bit one.
BlendEntry<BlendParams16>& BlendAddSubtract16 = AddOrSubtract;

BlendEntry<BlendParams16M>& BlendNormal16M = BlendNormal;
BlendEntry<BlendParams16M>& BlendLighten16M = Blend<ByWord::Lighten>;
BlendEntry<BlendParams16M>& BlendDarken16M = Blend<ByWord::Darken>;
BlendEntry<BlendParams16M>& BlendDifference16M = Blend<ByWord::Difference>;
BlendEntry<BlendParams16M>& BlendMultiply16M = BlendMultiply;
BlendEntry<BlendParams16M>& BlendScreen16M = Blend<ByWord::Screen>;
BlendEntry<BlendParams16M>& BlendHardLight16M = BlendHardLight;
BlendEntry<BlendParams16M>& BlendOverlay16M = Blend<ByWord::Overlay>;
BlendEntry<BlendParams16M>& BlendLinearDodge16M = Blend<ByWord::LinearDodge>;
BlendEntry<BlendParams16M>& BlendLinearBurn16M = Blend<ByWord::LinearBurn>;
BlendEntry<BlendParams16M>& BlendLinearLight16M = Blend<ByWord::LinearLight>;
BlendEntry<BlendParams16M>& BlendAddCentred16M = Blend<ByWord::AddCentred>;
BlendEntry<BlendParams16M>& BlendPinLight16M = Blend<ByWord::PinLight>;
BlendEntry<BlendParams16M>& BlendColorDodge16M = Blend<ByWord::ColorDodge>;
BlendEntry<BlendParams16M>& BlendColorBurn16M = Blend<ByWord::ColorBurn>;
BlendEntry<BlendParams16M>& BlendExclusion16M = Blend<ByWord::Exclusion>;
BlendEntry<BlendParams16M>& BlendVividLight16M = Blend<ByWord::VividLight>;
BlendEntry<BlendParams16M>& BlendHardMix16M = Blend<ByWord::HardMix>;
BlendEntry<BlendParams16M>& BlendSoftLight16M = Blend<ByWord::SoftLight>;
BlendEntry<BlendParams16M>& ThresholdCopy16M = Blend<ByWord::ThresholdCopy>;
BlendEntry<BlendParams16M>& BlendAddSubtract16M = AddOrSubtract;

// These formulas ignore their source argument, so the default constant of 0 has no effect.
BlendEntry<BlendParams16M>& BlendSaturate16M = WithConstant<Blend<Saturate, uint16_t>>;
BlendEntry<BlendParams16M>& BlendDesaturate16M = WithConstant<Blend<Desaturate, uint16_t>>;
BlendEntry<BlendParams16M>& DodgeHighlights16M = WithConstant<Blend<DodgeHighlights, uint16_t>>;
BlendEntry<BlendParams16M>& DodgeMidtones16M = WithConstant<Blend<DodgeMidtones, uint16_t>>;
// Screening with half covers half the distance to full scale: at full weight 8192 becomes 20480.
BlendEntry<BlendParams16M>& DodgeShadows16M = WithConstant<Blend<ByWord::Screen, uint16_t>, kHalf>;
// Goes through `BlendMultiply` to gain its shortcut for records without a mask.
BlendEntry<BlendParams16M>& BurnHighlights16M = WithConstant<BlendMultiply, kHalf - 1>;
BlendEntry<BlendParams16M>& BurnMidtones16M = WithConstant<Blend<BurnMidtones, uint16_t>>;
BlendEntry<BlendParams16M>& BurnShadows16M = WithConstant<Blend<BurnShadows, uint16_t>>;

void BlendNormalGamma16(const BlendParams16& p) { BlendInLinearLight(p, BlendNormal16); }
void BlendNormalGamma16M(const BlendParams16M& p) { BlendInLinearLight(p, BlendNormal16M); }

// Returns the pointer just set, not the one it replaces. Null switches the mode off.
const AddSubtractParams* SetAddSubtractParams(const AddSubtractParams* params) { return add_subtract = params; }

}  // namespace BlendSuite
