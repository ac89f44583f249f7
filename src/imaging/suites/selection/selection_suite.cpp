/*
 * Binds the selection suite's procedures to fixed slot numbers and hands the result out as one
 * table. The first call of `Table` runs `MakeTable`, and later calls reuse the same array. Several
 * slots depend on each other through state that a Set procedure leaves for a loop called
 * afterwards, so a client calls Set, then the loop, then End. The 8-bit forms mostly come first,
 * with their 16-bit counterparts and four float forms in later slots, so a procedure's two depths
 * are rarely neighbours.
 */
#include "imaging/suites/selection/selection_suite.h"

#include "imaging/suites/selection/selection_histograms.h"
#include "imaging/suites/selection/selection_ranges.h"

namespace SelectionSuite {
namespace {

// The index is the contract with clients: renumbering a slot changes what they call. All entries
// have the same type once converted, so a procedure put into the wrong slot still compiles. The
// braces value-initialise the array, so a slot without an assignment stays empty. A new slot needs
// a larger size here and in `Table`'s array, because indexing isn't checked.
std::array<SuiteProcedure, 121> MakeTable() {
  std::array<SuiteProcedure, 121> slots{};
  slots[0] = AsSuiteProcedure(&SetStatisticsBuffer);
  slots[1] = AsSuiteProcedure(&EndStatisticsBuffer);
  slots[2] = AsSuiteProcedure(&ColorStatsPremultiplied8);
  slots[3] = AsSuiteProcedure(&ColorStats8);
  slots[4] = AsSuiteProcedure(&TwoChannelStatsPremultiplied8);
  slots[5] = AsSuiteProcedure(&TwoChannelStats8);
  slots[6] = AsSuiteProcedure(&OneChannelStatsPremultiplied8);
  slots[7] = AsSuiteProcedure(&OneChannelStats8);
  slots[8] = AsSuiteProcedure(&SetHistogram);
  slots[9] = AsSuiteProcedure(&EndHistogram);
  slots[10] = AsSuiteProcedure(&MaskedHistogram8);
  // `SetLookupTables` serves both depths: the 16-bit lookups in slots 84 to 89 have no setter of
  // their own, and their tables also have 256 entries.
  slots[11] = AsSuiteProcedure(&SetLookupTables);
  slots[12] = AsSuiteProcedure(&EndLookupTables);
  slots[13] = AsSuiteProcedure(&ColorLookupMinPremultiplied8);
  slots[14] = AsSuiteProcedure(&ColorLookupMin8);
  slots[15] = AsSuiteProcedure(&TwoChannelLookupMinPremultiplied8);
  slots[16] = AsSuiteProcedure(&TwoChannelLookupMin8);
  slots[17] = AsSuiteProcedure(&OneChannelLookupPremultiplied8);
  slots[18] = AsSuiteProcedure(&OneChannelLookup8);
  slots[19] = AsSuiteProcedure(&SetRangeTable);
  slots[20] = AsSuiteProcedure(&EndRangeTable);
  slots[21] = AsSuiteProcedure(&MinWithTable8);
  slots[22] = AsSuiteProcedure(&SetBorderHistogram);
  slots[23] = AsSuiteProcedure(&EndBorderHistogram);
  slots[24] = AsSuiteProcedure(&BorderHistogramVertical8);
  slots[25] = AsSuiteProcedure(&BorderHistogramHorizontal8);
  slots[26] = AsSuiteProcedure(&GrowMarksVertical8);
  slots[27] = AsSuiteProcedure(&GrowMarksHorizontal8);
  // Slots 28 to 31 work on the same markers, but their numbers aren't a call order. Seeds (254 at
  // 8 bits) are made from fillable markers (127) by slot 28 or 29, slot 31 fills outwards from
  // them, and slot 30 then finds the full samples.
  slots[28] = AsSuiteProcedure(&MarkNeighboursAbove8);
  slots[29] = AsSuiteProcedure(&MarkLineFromBits8);
  slots[30] = AsSuiteProcedure(&SetBitsWhereFull8);
  slots[31] = AsSuiteProcedure(&FillMarkedRegions8);
  slots[32] = AsSuiteProcedure(&DecayMaxLines8);
  slots[33] = AsSuiteProcedure(&ClassifyPlane8);
  slots[34] = AsSuiteProcedure(&EllipseMask8);
  slots[35] = AsSuiteProcedure(&PropagateNearest8);
  slots[36] = AsSuiteProcedure(&SetLuminanceHistogram);
  slots[37] = AsSuiteProcedure(&EndLuminanceHistogram);
  slots[38] = AsSuiteProcedure(&LuminanceHistogram8);
  slots[39] = AsSuiteProcedure(&LuminanceAlphaHistogram8);
  slots[40] = AsSuiteProcedure(&PaletteToLuminanceHistogram);
  slots[41] = AsSuiteProcedure(&SubtractClamped8);
  slots[42] = AsSuiteProcedure(&ZoomPlane8);
  slots[43] = AsSuiteProcedure(&OutlineToBits8);
  // The next slot is 45: number 44 is left empty, and closing the gap would move all later
  // procedures.
  slots[45] = AsSuiteProcedure(&Histogram8);
  slots[46] = AsSuiteProcedure(&ThresholdToBitsZoomed8);
  slots[47] = AsSuiteProcedure(&ChannelExcess8);
  slots[48] = AsSuiteProcedure(&ChannelDeficit8);
  // The curves are arguments here, unlike the tables of slots 13 to 18, so no Set call comes
  // first.
  slots[49] = AsSuiteProcedure(&LookupMin3Planes8);
  slots[50] = AsSuiteProcedure(&MaskedHistogramStepped8);
  slots[51] = AsSuiteProcedure(&Histogram16);
  slots[52] = AsSuiteProcedure(&LuminanceHistogram16);
  slots[53] = AsSuiteProcedure(&LuminanceAlphaHistogram16);
  // Slots 54 to 65 are four groups of setter, loop and end. A loop has to follow the setter of its
  // own group, as the groups differ in planes or in whether channel differences count.
  slots[54] = AsSuiteProcedure(&SetColorRange8);
  slots[55] = AsSuiteProcedure(&ColorRange8);
  // One empty function fills the end slot of all four groups, so calling it leaves the chosen
  // range as it was.
  slots[56] = AsSuiteProcedure(&EndColorRange);
  slots[57] = AsSuiteProcedure(&SetColorRangeNoDiff8);
  slots[58] = AsSuiteProcedure(&ColorRangeNoDiff8);
  slots[59] = AsSuiteProcedure(&EndColorRange);
  slots[60] = AsSuiteProcedure(&SetColorRangePremultiplied8);
  slots[61] = AsSuiteProcedure(&ColorRangePremultiplied8);
  slots[62] = AsSuiteProcedure(&EndColorRange);
  slots[63] = AsSuiteProcedure(&SetGrayRange8);
  slots[64] = AsSuiteProcedure(&GrayRange8);
  slots[65] = AsSuiteProcedure(&EndColorRange);
  // Slots 66 and 67 hold the same three-plane procedure, as do 110 and 111 at 16 bits. Both
  // numbers have to stay filled.
  slots[66] = AsSuiteProcedure(&RemoveMatte3x8);
  slots[67] = AsSuiteProcedure(&RemoveMatte3x8);
  slots[68] = AsSuiteProcedure(&RemoveMatte4x8);
  slots[69] = AsSuiteProcedure(&RemoveMatte1x8);
  slots[70] = AsSuiteProcedure(&ConnectedFill8);
  slots[71] = AsSuiteProcedure(&EdgeMagnitude3x8);
  slots[72] = AsSuiteProcedure(&EdgeMagnitude1x8);
  slots[73] = AsSuiteProcedure(&RampOutsideMask8);
  // From here to slot 116 the samples have 16 bits. Some 8-bit procedures, such as `EllipseMask8`,
  // `ZoomPlane8`, `OutlineToBits8` and `RampOutsideMask8`, have no counterpart here.
  slots[74] = AsSuiteProcedure(&PropagateNearest16);
  slots[75] = AsSuiteProcedure(&DecayMaxLines16);
  slots[76] = AsSuiteProcedure(&ClassifyPlane16);
  slots[77] = AsSuiteProcedure(&ColorStatsPremultiplied16);
  slots[78] = AsSuiteProcedure(&ColorStats16);
  slots[79] = AsSuiteProcedure(&TwoChannelStatsPremultiplied16);
  slots[80] = AsSuiteProcedure(&TwoChannelStats16);
  slots[81] = AsSuiteProcedure(&OneChannelStatsPremultiplied16);
  slots[82] = AsSuiteProcedure(&OneChannelStats16);
  slots[83] = AsSuiteProcedure(&MaskedHistogram16);
  slots[84] = AsSuiteProcedure(&ColorLookupMinPremultiplied16);
  slots[85] = AsSuiteProcedure(&ColorLookupMin16);
  slots[86] = AsSuiteProcedure(&TwoChannelLookupMinPremultiplied16);
  slots[87] = AsSuiteProcedure(&TwoChannelLookupMin16);
  slots[88] = AsSuiteProcedure(&OneChannelLookupPremultiplied16);
  slots[89] = AsSuiteProcedure(&OneChannelLookup16);
  // Reads the tables that slot 19 sets, one for each channel.
  slots[90] = AsSuiteProcedure(&MinWithTable16);
  slots[91] = AsSuiteProcedure(&BorderHistogramVertical16);
  slots[92] = AsSuiteProcedure(&BorderHistogramHorizontal16);
  slots[93] = AsSuiteProcedure(&GrowMarksVertical16);
  slots[94] = AsSuiteProcedure(&GrowMarksHorizontal16);
  slots[95] = AsSuiteProcedure(&MarkNeighboursAbove16);
  slots[96] = AsSuiteProcedure(&MarkLineFromBits16);
  slots[97] = AsSuiteProcedure(&SetBitsWhereFull16);
  slots[98] = AsSuiteProcedure(&FillMarkedRegions16);
  slots[99] = AsSuiteProcedure(&LookupMin3Planes16);
  slots[100] = AsSuiteProcedure(&ChannelExcess16);
  slots[101] = AsSuiteProcedure(&ChannelDeficit16);
  // Slots 102 to 109 are pairs of setter and loop, without end slots. The setters still take 8-bit
  // seeds and tolerances.
  slots[102] = AsSuiteProcedure(&SetColorRange16);
  slots[103] = AsSuiteProcedure(&ColorRange16);
  slots[104] = AsSuiteProcedure(&SetColorRangeNoDiff16);
  slots[105] = AsSuiteProcedure(&ColorRangeNoDiff16);
  slots[106] = AsSuiteProcedure(&SetColorRangePremultiplied16);
  slots[107] = AsSuiteProcedure(&ColorRangePremultiplied16);
  slots[108] = AsSuiteProcedure(&SetGrayRange16);
  slots[109] = AsSuiteProcedure(&GrayRange16);
  slots[110] = AsSuiteProcedure(&RemoveMatte3x16);
  slots[111] = AsSuiteProcedure(&RemoveMatte3x16);
  slots[112] = AsSuiteProcedure(&RemoveMatte4x16);
  slots[113] = AsSuiteProcedure(&RemoveMatte1x16);
  slots[114] = AsSuiteProcedure(&ConnectedFill16);
  slots[115] = AsSuiteProcedure(&EdgeMagnitude3x16);
  slots[116] = AsSuiteProcedure(&EdgeMagnitude1x16);
  // The float forms, of which there are only these four.
  slots[117] = AsSuiteProcedure(&MaskedHistogramF);
  slots[118] = AsSuiteProcedure(&LuminanceHistogramF);
  slots[119] = AsSuiteProcedure(&ClassifyPlaneF);
  slots[120] = AsSuiteProcedure(&PropagateNearestF);
  return slots;
}

}  // namespace

// The local static is built once, even if several threads make the first call together, and isn't
// changed afterwards. The procedure references from the headers are read at that first call, not
// when the program loads. Keep the array static, so that a result that refers to it stays valid.
SuiteTable Table() {
  static const auto table = MakeTable();
  return table;
}

}  // namespace SelectionSuite
