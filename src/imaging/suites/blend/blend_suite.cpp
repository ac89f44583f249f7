/*
 * Builds the table of 8-bit blend procedures that callers reach by slot number. MakeTable fills it
 * in two ways: the layer modes from kModeSlots by way of ProcedureFor, then single procedures by
 * hand. AsSuiteProcedure brings them all to one type, so a slot number also stands for a signature
 * the caller has to know. Table builds the array once and hands it out.
 */
#include "imaging/suites/blend/blend_suite.h"

#include "imaging/suites/blend/blend_modes8.h"

namespace BlendSuite {
namespace {

struct ModeSlots {
  BlendMode mode;
  int entry;
  int general;  // for planes with any steps; the same procedure
};

// Modes with the same number twice have a single slot, such as kExclusion in 110 alone.
constexpr ModeSlots kModeSlots[] = {
    {BlendMode::kNormal, 77, 140},       {BlendMode::kMultiply, 78, 141},        {BlendMode::kScreen, 79, 142},
    {BlendMode::kOverlay, 80, 143},      {BlendMode::kHardLight, 81, 144},       {BlendMode::kSoftLight, 82, 145},
    {BlendMode::kDifference, 83, 146},   {BlendMode::kDarken, 84, 147},          {BlendMode::kLighten, 85, 148},
    {BlendMode::kDissolve, 86, 149},     {BlendMode::kDodgeHighlights, 87, 150}, {BlendMode::kDodgeMidtones, 88, 151},
    {BlendMode::kDodgeShadows, 89, 89},  {BlendMode::kBurnHighlights, 90, 90},   {BlendMode::kBurnMidtones, 91, 152},
    {BlendMode::kBurnShadows, 92, 153},  {BlendMode::kSaturate, 93, 93},         {BlendMode::kDesaturate, 94, 154},
    {BlendMode::kExclusion, 110, 110},   {BlendMode::kColorDodge, 111, 111},     {BlendMode::kColorBurn, 112, 112},
    {BlendMode::kLinearDodge, 128, 128}, {BlendMode::kLinearBurn, 129, 129},     {BlendMode::kLinearLight, 130, 130},
    {BlendMode::kVividLight, 136, 136},  {BlendMode::kPinLight, 137, 137},       {BlendMode::kHardMix, 155, 155},
};

std::array<SuiteProcedure, 283> MakeTable() {
  // The braces empty each slot; those that nothing below fills stay so.
  std::array<SuiteProcedure, 283> slots{};
  for (const ModeSlots& mode : kModeSlots) {
    // kNormal puts one procedure into 77 and 140. A number used again, here or below, would
    // silently replace the earlier entry, and operator[] need not check the range.
    slots[mode.entry] = slots[mode.general] = AsSuiteProcedure(ProcedureFor(mode.mode));
  }
  // 131 belongs to no mode in kModeSlots, so its formula is named directly.
  slots[131] = AsSuiteProcedure(&BlendPlane8<BlendFormula::AddCentred>);

  slots[1] = AsSuiteProcedure(&ScaleByConstant8);
  slots[2] = AsSuiteProcedure(&MixMasked8);
  slots[3] = AsSuiteProcedure(&MixConstMasked8);
  slots[24] = AsSuiteProcedure(&Multiply8);
  slots[27] = AsSuiteProcedure(&Screen8);
  slots[28] = AsSuiteProcedure(&Max8);
  slots[29] = AsSuiteProcedure(&Min8);
  slots[30] = AsSuiteProcedure(&CopyThroughMask8);
  slots[31] = AsSuiteProcedure(&FillThroughMask8);
  slots[32] = AsSuiteProcedure(&Dissolve8);
  slots[41] = AsSuiteProcedure(&Difference8);
  slots[42] = AsSuiteProcedure(&AddScaled8);
  slots[43] = AsSuiteProcedure(&SubtractScaled8);
  slots[53] = AsSuiteProcedure(&AlphaUnion8);
  slots[54] = AsSuiteProcedure(&AlphaErase8);
  slots[65] = AsSuiteProcedure(&DividePlanes8);
  slots[66] = AsSuiteProcedure(&DivideComplement8);
  slots[67] = AsSuiteProcedure(&DivideSigned8);
  slots[72] = AsSuiteProcedure(&MixWithShare8);
  slots[74] = AsSuiteProcedure(&ScaleTowardZero8);
  slots[75] = AsSuiteProcedure(&ScaleTowardFull8);
  slots[76] = AsSuiteProcedure(&ScaleTowardCentre8);
  slots[96] = AsSuiteProcedure(&AlphaUnionUnder8);
  slots[98] = AsSuiteProcedure(&BlendRangeWeight8);
  slots[107] = AsSuiteProcedure(&BlendRangeWeightMasked8);
  slots[109] = AsSuiteProcedure(&BlendRangeWeightGray8);
  slots[127] = AsSuiteProcedure(&MaxMergeRatios8);
  slots[226] = AsSuiteProcedure(&Threshold8);
  return slots;
}

}  // namespace

SuiteTable Table() {
  // Built at the first call and kept until the program ends, so later calls find the same array.
  static const auto table = MakeTable();
  return table;
}

}  // namespace BlendSuite
