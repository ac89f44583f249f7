/*
 * Builds the table through which the suite's functions are reached by slot number. `MakeTable`
 * puts functions of many signatures into one array of a common procedure type, and `Table` has
 * that array built on its first call and returns it from then on. The index is all that identifies
 * a function here, so moving an entry changes what its callers run.
 */
#include "imaging/suites/display/display_suite.h"

#include <array>

namespace DisplaySuite {
namespace {

std::array<SuiteProcedure, 55> MakeTable() {
  // Slots start out null, and the lines below fill all 55, from 0 to 54. An entry that is taken
  // out needs another in its place, such as `DoNothingProcedure`, or its slot stays null.
  std::array<SuiteProcedure, 55> slots{};
  for (size_t slot : {1, 2, 3, 33, 52}) slots[slot] = &DoNothingProcedure;
  // Both ends count: 25 to 30 are six slots.
  for (size_t slot = 25; slot <= 30; ++slot) slots[slot] = AsSuiteProcedure(&FixedAnswer<false>);
  slots[0] = AsSuiteProcedure(&FixedAnswer<int32_t{4096}>);
  slots[4] = AsSuiteProcedure(&CopyPlane);
  slots[5] = AsSuiteProcedure(&ExpandBytesToWords);
  slots[6] = AsSuiteProcedure(&InterleaveThreePlanes);
  slots[7] = AsSuiteProcedure(&InterleaveFourPlanes);
  slots[8] = AsSuiteProcedure(&CopyBitsStepped);
  slots[9] = AsSuiteProcedure(&Dither32To555);
  slots[10] = AsSuiteProcedure(&Dither32ToCube);
  slots[11] = AsSuiteProcedure(&Diffuse32ToCube);
  slots[12] = AsSuiteProcedure(&Dither32ToPlanar16);
  slots[13] = AsSuiteProcedure(&Convert32ToGray);
  slots[14] = AsSuiteProcedure(&DitherGrayToPlanar16);
  slots[15] = AsSuiteProcedure(&DitherGrayTo16Grays);
  slots[16] = AsSuiteProcedure(&DitherGrayTo2Bit);
  slots[17] = AsSuiteProcedure(&DitherGrayTo1Bit);
  // The 16-bit forms stand at 46 to 48 in another order: checker, fill, colour. No fixed offset
  // leads from one width to the other.
  slots[18] = AsSuiteProcedure(&CompositeOverColor<uint8_t>);
  slots[19] = AsSuiteProcedure(&CompositeOverChecker<uint8_t>);
  slots[20] = AsSuiteProcedure(&FillChecker<uint8_t>);
  slots[21] = AsSuiteProcedure(&ZoomBits);
  slots[22] = AsSuiteProcedure(&ZoomBytes);
  slots[23] = AsSuiteProcedure(&ZoomByteLane32);
  slots[24] = AsSuiteProcedure(&ZoomWords);
  slots[31] = AsSuiteProcedure(&MapBytes);
  slots[32] = AsSuiteProcedure(&IndexedTo32);
  slots[34] = AsSuiteProcedure(&AndBitsWithPattern);
  slots[35] = AsSuiteProcedure(&FillPattern);
  slots[36] = AsSuiteProcedure(&FillPatternUnderMask);
  slots[37] = AsSuiteProcedure(&FillColor32);
  slots[38] = AsSuiteProcedure(&Dither32To555In32);
  slots[39] = AsSuiteProcedure(&ConvertCurves3<uint8_t>);
  slots[40] = AsSuiteProcedure(&ConvertCurves4<uint8_t>);
  slots[41] = AsSuiteProcedure(&MapBytesToGray32);
  slots[42] = AsSuiteProcedure(&MapBytesToLane32);
  slots[43] = AsSuiteProcedure(&IndexedTo32Transparent);
  slots[44] = AsSuiteProcedure(&InvertOpacity64);
  slots[45] = AsSuiteProcedure(&MatteTransparent64);
  slots[46] = AsSuiteProcedure(&CompositeOverChecker<uint16_t>);
  slots[47] = AsSuiteProcedure(&FillChecker<uint16_t>);
  slots[48] = AsSuiteProcedure(&CompositeOverColor<uint16_t>);
  slots[49] = AsSuiteProcedure(&CompositeOverColorOpacity64);
  slots[50] = AsSuiteProcedure(&CompositeCurves64);
  slots[51] = AsSuiteProcedure(&GrayLaneTo64);
  slots[53] = AsSuiteProcedure(&ConvertCurves3<uint16_t>);
  slots[54] = AsSuiteProcedure(&ConvertCurves4<uint16_t>);
  return slots;
}

}  // namespace

SuiteTable Table() {
  // A local static is set up once, even when several threads make the first call together.
  static const auto table = MakeTable();
  return table;
}

}  // namespace DisplaySuite
