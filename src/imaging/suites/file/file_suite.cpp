/*
 * Builds the table of procedures for reading and writing picture files, which callers reach by
 * slot number. `MakeTable` fills an array once, and `Table` returns it on every call. Functions
 * that undo each other have separate slots, so both sides of a pair must be picked for the same
 * sample format.
 */
#include "imaging/suites/file/file_suite.h"

#include <array>

#include "imaging/suites/file/packbits.h"

namespace FileSuite {
namespace {

std::array<SuiteProcedure, 41> MakeTable() {
  std::array<SuiteProcedure, 41> slots{};
  slots[0] = AsSuiteProcedure(&ChooseBufferSize);
  slots[1] = AsSuiteProcedure(&PackBitsRowSizes);
  slots[2] = AsSuiteProcedure(&PackBitsEncodeRows);
  slots[3] = AsSuiteProcedure(&PackBitsDecodeRows);
  slots[4] = AsSuiteProcedure(&TestEqualChannels);
  slots[5] = AsSuiteProcedure(&TestBlackWhiteChannel);
  slots[6] = AsSuiteProcedure(&TestFirstByteSet);
  // `UnpackRow` is `UnpackSamples` for a single row, with a step of 1 and no scaling. A 4-bit
  // sample of 15 stays 15 here, while slot 23 can stretch it to 255.
  slots[7] = AsSuiteProcedure(&UnpackRow<4>);
  slots[8] = AsSuiteProcedure(&UnpackRow<2>);
  slots[9] = AsSuiteProcedure(&PackBitsEncode16);
  slots[10] = AsSuiteProcedure(&PackBitsDecode16);
  slots[11] = AsSuiteProcedure(&UnpackRGB555);
  slots[12] = AsSuiteProcedure(&PackRGB555);
  slots[13] = AsSuiteProcedure(&PackRow<4>);
  slots[14] = AsSuiteProcedure(&PackRow<2>);
  // The braces choose the type of the answer as well as its value: these two return 16-bit
  // integers, slots 18 and 20 a bool.
  slots[15] = AsSuiteProcedure(&FixedAnswer<int16_t{0}>);
  slots[16] = AsSuiteProcedure(&FixedAnswer<int16_t{1}>);
  slots[17] = AsSuiteProcedure(&PackBitsDecodeCounted);
  slots[18] = AsSuiteProcedure(&FixedAnswer<false>);
  slots[19] = AsSuiteProcedure(&DoNothingProcedure);
  slots[20] = AsSuiteProcedure(&FixedAnswer<false>);
  // The 16-bit pair is at 31 and 32.
  slots[21] = AsSuiteProcedure(&DifferenceRows<uint8_t>);
  slots[22] = AsSuiteProcedure(&UndifferenceRows<uint8_t>);
  slots[23] = AsSuiteProcedure(&UnpackSamples<4>);
  slots[24] = AsSuiteProcedure(&UnpackSamples<2>);
  slots[25] = AsSuiteProcedure(&UnpackSamples<1>);
  slots[26] = AsSuiteProcedure(&ShiftInBitPlane);
  slots[27] = AsSuiteProcedure(&FlipSignBit8);
  slots[28] = AsSuiteProcedure(&PackBitsConstantSizes);
  slots[29] = AsSuiteProcedure(&PackBitsConstantRows);
  slots[30] = AsSuiteProcedure(&SplitMatteAlpha);
  slots[31] = AsSuiteProcedure(&DifferenceRows<uint16_t>);
  slots[32] = AsSuiteProcedure(&UndifferenceRows<uint16_t>);
  slots[33] = AsSuiteProcedure(&DoubleToFloatRect);
  slots[34] = AsSuiteProcedure(&HalfToFloatRect);
  // Directions do not alternate evenly: 34 reads halves and 36 writes them, but 37 writes 24-bit
  // floats and 38 reads them.
  slots[35] = AsSuiteProcedure(&Unpack12Bit);
  slots[36] = AsSuiteProcedure(&FloatToHalfRect);
  slots[37] = AsSuiteProcedure(&FloatToFloat24Rect);
  slots[38] = AsSuiteProcedure(&Float24ToFloatRect);
  slots[39] = AsSuiteProcedure(&FloatPredictorEncode);
  slots[40] = AsSuiteProcedure(&FloatPredictorDecode);
  return slots;
}

}  // namespace

SuiteTable Table() {
  static const auto table = MakeTable();
  return table;
}

}  // namespace FileSuite
