/*
 * Gathers the painting procedures into one table, in which a procedure is known by its slot number
 * alone. Every entry is brought to the same type, so the table says nothing of a procedure's
 * parameters, and a caller has to use the signature that belongs to the slot. The table is built
 * on the first request and kept for later ones. Moving an entry to another slot changes what is
 * called through both numbers.
 */
#include "imaging/suites/paint/paint_suite.h"

#include "imaging/suites/paint/paint_pyramid.h"

namespace PaintSuite {
namespace {

std::array<SuiteProcedure, 94> MakeTable() {
  // The braces leave no slot indeterminate before the assignments. The count stands in the return
  // type too, and both must grow with the table, since indexing a `std::array` does not promise a
  // check of its bounds.
  std::array<SuiteProcedure, 94> slots{};
  slots[0] = AsSuiteProcedure(&PaintRenderTip8);
  // This has to be called before the procedures that take a tip's number: the store starts with a
  // count of 0, for which `RowsOf` accepts no tip.
  slots[1] = AsSuiteProcedure(&PaintSetTipStore);
  // Procedures that do nothing still take up their slots, here and at 3 and 23, so that the
  // numbers after them hold.
  slots[2] = AsSuiteProcedure(&PaintNothing);
  slots[3] = AsSuiteProcedure(&PaintTouchTips);
  slots[4] = AsSuiteProcedure(&PaintDab8);
  slots[5] = AsSuiteProcedure(&PaintDabLighten8);
  slots[6] = AsSuiteProcedure(&PaintTipSubtract8);
  slots[7] = AsSuiteProcedure(&PaintStampThreshold8);
  slots[8] = AsSuiteProcedure(&PaintStampThreshold1);
  slots[9] = AsSuiteProcedure(&PaintStampThresholdMax8);
  slots[10] = AsSuiteProcedure(&PaintDabOpacity8);
  // The copies take the depth as an argument, so one entry serves both depths and there is no
  // second one among the 16-bit slots.
  slots[11] = AsSuiteProcedure(&PaintCopyToTip);
  slots[12] = AsSuiteProcedure(&PaintCopyFromTip);
  slots[13] = AsSuiteProcedure(&PaintDabSourceOpacity8);
  slots[14] = AsSuiteProcedure(&PaintBlurTips8);
  slots[15] = AsSuiteProcedure(&PaintSharpenTips8);
  slots[16] = AsSuiteProcedure(&PaintFillTip);
  slots[17] = AsSuiteProcedure(&PaintDabSource8);
  slots[18] = AsSuiteProcedure(&PaintMixTips8);
  slots[19] = AsSuiteProcedure(&PaintTipFromRGB);
  slots[20] = AsSuiteProcedure(&PaintTipFromRGBMasked);
  slots[21] = AsSuiteProcedure(&PaintTipFromBits);
  slots[22] = AsSuiteProcedure(&PaintTipToBits);
  slots[23] = AsSuiteProcedure(&PaintReturnFalse);
  slots[24] = AsSuiteProcedure(&PaintStampThreshold8x3);
  slots[25] = AsSuiteProcedure(&PaintStampThreshold8x4);
  slots[26] = AsSuiteProcedure(&PaintDab8x3);
  slots[27] = AsSuiteProcedure(&PaintDab8x4);
  slots[28] = AsSuiteProcedure(&PaintDabOpacity8x3);
  slots[29] = AsSuiteProcedure(&PaintDabOpacity8x4);
  slots[30] = AsSuiteProcedure(&PaintCopyToTips3);
  slots[31] = AsSuiteProcedure(&PaintCopyToTips4);
  slots[32] = AsSuiteProcedure(&PaintCopyFromTips3);
  slots[33] = AsSuiteProcedure(&PaintCopyFromTips4);
  slots[34] = AsSuiteProcedure(&PaintDabSource8x3);
  slots[35] = AsSuiteProcedure(&PaintDabSource8x4);
  slots[36] = AsSuiteProcedure(&PaintDabSourceOpacity8x3);
  slots[37] = AsSuiteProcedure(&PaintDabSourceOpacity8x4);
  slots[38] = AsSuiteProcedure(&PaintAccumulate8);
  slots[39] = AsSuiteProcedure(&PaintScaleTip8);
  slots[40] = AsSuiteProcedure(&PaintMultiplyTips8);
  slots[41] = AsSuiteProcedure(&PaintDivideTips8);
  slots[42] = AsSuiteProcedure(&PaintBleedTips8);
  slots[43] = AsSuiteProcedure(&PaintAccumulateCapped8);
  slots[44] = AsSuiteProcedure(&PaintAccumulateCapTip8);
  slots[45] = AsSuiteProcedure(&PaintResampleTip8);
  slots[46] = AsSuiteProcedure(&PaintGetTip);
  slots[47] = AsSuiteProcedure(&PaintPyramidSize);
  slots[48] = AsSuiteProcedure(&PaintBuildPyramid);
  slots[49] = AsSuiteProcedure(&PaintSetPyramid);
  slots[50] = AsSuiteProcedure(&PaintSampleSpanTrilinear8);
  slots[51] = AsSuiteProcedure(&PaintSampleSpanBilinear8);
  slots[52] = AsSuiteProcedure(&PaintTexture8);
  slots[53] = AsSuiteProcedure(&PaintSampleBlockTrilinear8);
  slots[54] = AsSuiteProcedure(&PaintSampleBlockBilinear8);
  slots[55] = AsSuiteProcedure(&PaintPlacePyramid);
  // Most 16-bit procedures follow from here, but not at a fixed distance from their 8-bit forms:
  // `PaintDab8` is 52 slots before its partner, `PaintRenderTip8` 68. A slot for one depth can't
  // be computed from the other.
  slots[56] = AsSuiteProcedure(&PaintDab16);
  slots[57] = AsSuiteProcedure(&PaintDab16x3);
  slots[58] = AsSuiteProcedure(&PaintDab16x4);
  slots[59] = AsSuiteProcedure(&PaintStampThreshold16);
  slots[60] = AsSuiteProcedure(&PaintStampThreshold16x3);
  slots[61] = AsSuiteProcedure(&PaintStampThreshold16x4);
  slots[62] = AsSuiteProcedure(&PaintDabOpacity16);
  slots[63] = AsSuiteProcedure(&PaintDabOpacity16x3);
  slots[64] = AsSuiteProcedure(&PaintDabOpacity16x4);
  slots[65] = AsSuiteProcedure(&PaintAccumulateSpanTrilinear8);
  slots[66] = AsSuiteProcedure(&PaintAccumulateSpanBilinear8);
  slots[67] = AsSuiteProcedure(&PaintScanQuad);
  slots[68] = AsSuiteProcedure(&PaintRenderTip16);
  slots[69] = AsSuiteProcedure(&PaintSampleSpanTrilinear16);
  slots[70] = AsSuiteProcedure(&PaintSampleSpanBilinear16);
  slots[71] = AsSuiteProcedure(&PaintAccumulateSpanTrilinear16);
  slots[72] = AsSuiteProcedure(&PaintAccumulateSpanBilinear16);
  slots[73] = AsSuiteProcedure(&PaintSampleBlockTrilinear16);
  slots[74] = AsSuiteProcedure(&PaintSampleBlockBilinear16);
  slots[75] = AsSuiteProcedure(&PaintTexture16);
  slots[76] = AsSuiteProcedure(&PaintScaleTip16);
  slots[77] = AsSuiteProcedure(&PaintMultiplyTips16);
  slots[78] = AsSuiteProcedure(&PaintDivideTips16);
  slots[79] = AsSuiteProcedure(&PaintBleedTips16);
  slots[80] = AsSuiteProcedure(&PaintAccumulate16);
  slots[81] = AsSuiteProcedure(&PaintAccumulateCapped16);
  slots[82] = AsSuiteProcedure(&PaintDabLighten16);
  slots[83] = AsSuiteProcedure(&PaintStampThresholdMax16);
  slots[84] = AsSuiteProcedure(&PaintAccumulateCapTip16);
  slots[85] = AsSuiteProcedure(&PaintDabSource16);
  slots[86] = AsSuiteProcedure(&PaintDabSource16x3);
  slots[87] = AsSuiteProcedure(&PaintDabSource16x4);
  slots[88] = AsSuiteProcedure(&PaintDabSourceOpacity16);
  slots[89] = AsSuiteProcedure(&PaintDabSourceOpacity16x3);
  slots[90] = AsSuiteProcedure(&PaintDabSourceOpacity16x4);
  slots[91] = AsSuiteProcedure(&PaintBlurTips16);
  slots[92] = AsSuiteProcedure(&PaintSharpenTips16);
  // The amount stays a byte from 0 to 255 here, as in slot 18, whereas the factor of slot 76
  // widens with the samples.
  slots[93] = AsSuiteProcedure(&PaintMixTips16);
  return slots;
}

}  // namespace

SuiteTable Table() {
  // Being static, the array outlives the call, so the answer stays good even if it only refers to
  // the entries. The language lets just one thread build it.
  static const auto table = MakeTable();
  return table;
}

}  // namespace PaintSuite
