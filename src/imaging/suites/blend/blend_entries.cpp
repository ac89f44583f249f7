#include "imaging/suites/blend/blend_modes8.h"
#include "imaging/suites/memory/memory_suite.h"

namespace BlendSuite {
namespace {

// Without mask and opacity there is nothing to mix.
void BlendNormal(const BlendParams& p) {
  if (p.version != 2 || p.destination == nullptr) return;
  if (p.mask != nullptr || p.opacity != 255) {
    BlendPlane8<BlendFormula::Normal>(p);
  } else if (p.source == nullptr) {
    MemorySuite::FillStrided(p.destination, p.rows, p.columns, p.destination_row_bytes, p.destination_step, p.constant);
  } else {
    MemorySuite::CopyStrided(p.source, p.destination, p.rows, p.columns, p.source_row_bytes, p.destination_row_bytes,
                             p.source_step, p.destination_step);
  }
}

// The opacity fades a constant before it is blended, once instead of for each sample.
void BlendMultiply(const BlendParams& params) {
  BlendParams p = params;
  if (p.source == nullptr && p.opacity != 0) {
    p.constant = Lerp8(255, p.constant, p.opacity);
    p.opacity = 255;
  }
  BlendPlane8<BlendFormula::Multiply>(p);
}

void BlendScreen(const BlendParams& params) {
  BlendParams p = params;
  if (p.source == nullptr && p.opacity != 0) {
    p.constant = Mul8(p.constant, p.opacity);
    p.opacity = 255;
  }
  BlendPlane8<BlendFormula::Screen>(p);
}

}  // namespace

BlendProcedure ProcedureFor(BlendMode mode) {
  using namespace BlendFormula;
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
