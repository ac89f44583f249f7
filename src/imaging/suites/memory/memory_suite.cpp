/*
 * Builds the table through which the suite's procedures are reached by slot number. MakeTable
 * turns each function's address into a SuiteProcedure and stores it under its index; Table has
 * this done once, on its first call, and answers from the same array from then on. The array holds
 * no names, so the index is what ties a caller to a function, and the caller has to use that
 * function's own parameters and return type.
 */
#include "imaging/suites/memory/memory_suite.h"

#include <array>

#include "imaging/suites/memory/gradient_loops.h"
#include "imaging/suites/memory/memory_bits.h"
#include "imaging/suites/memory/memory_reduce.h"
#include "imaging/suites/memory/memory_scale.h"

namespace MemorySuite {
namespace {

// The templates of memory_suite.h and memory_scale.h are only declared there, so a specialisation
// named here needs an explicit instantiation where it is defined, such as FindBoundsRect<uint16_t>
// in memory_scan.cpp; without it the program doesn't link.
std::array<SuiteProcedure, 138> MakeTable() {
  // Slots 37 and 55 are assigned nothing below and keep this value-initialised entry.
  std::array<SuiteProcedure, 138> slots{};
  slots[0] = AsSuiteProcedure(&Move);
  slots[1] = AsSuiteProcedure(&CopyRect<uint8_t>);
  slots[2] = AsSuiteProcedure(&CopyBitsRect);
  slots[3] = AsSuiteProcedure(&Fill<uint8_t>);
  slots[4] = AsSuiteProcedure(&FillRect<uint8_t>);
  // Takes four bytes in memory order, whereas Fill<uint32_t> in slot 111 takes one number, whose
  // bytes lie in the machine's order.
  slots[5] = AsSuiteProcedure(&FillWords);
  slots[6] = AsSuiteProcedure(&ClearBitsRect);
  slots[7] = AsSuiteProcedure(&Invert);
  slots[8] = AsSuiteProcedure(&InvertRect<uint8_t>);
  slots[9] = AsSuiteProcedure(&InvertBitsRect);
  slots[10] = AsSuiteProcedure(&FillStrided<uint8_t>);
  slots[11] = AsSuiteProcedure(&CopyStrided<uint8_t>);
  slots[12] = AsSuiteProcedure(&TransposeBits);
  slots[13] = AsSuiteProcedure(&BitsToSamples<uint8_t>);
  slots[14] = AsSuiteProcedure(&ThresholdToBits<uint8_t>);
  slots[15] = AsSuiteProcedure(&Lookup);
  slots[16] = AsSuiteProcedure(&LookupRect);
  // AllBytesEqual and UniformByte take one run with a count; RectEquals and UniformValue take
  // rows, columns and row bytes.
  slots[17] = AsSuiteProcedure(&AllBytesEqual);
  slots[18] = AsSuiteProcedure(&RectEquals<uint8_t>);
  slots[19] = AsSuiteProcedure(&UniformByte);
  slots[20] = AsSuiteProcedure(&UniformValue<uint8_t>);
  slots[21] = AsSuiteProcedure(&RectsEqual);
  slots[22] = AsSuiteProcedure(&MirrorBitsRect);
  slots[23] = AsSuiteProcedure(&FlipBitsRect);
  slots[24] = AsSuiteProcedure(&TestAndClearBit);
  slots[25] = AsSuiteProcedure(&FindSetBit);
  slots[26] = AsSuiteProcedure(&FindClearBit);
  // The shape is a template argument, so each pair of shape and depth is a function with a slot of
  // its own. The other three 8-bit shapes are in slots 48 to 50.
  slots[27] = AsSuiteProcedure(&PaintGradient<GradientShape::kLinear, uint8_t>);
  slots[28] = AsSuiteProcedure(&PaintGradient<GradientShape::kRadial, uint8_t>);
  slots[29] = AsSuiteProcedure(&FindNonExtremeBounds);
  slots[30] = AsSuiteProcedure(&ReplicateTile<uint8_t>);
  slots[31] = AsSuiteProcedure(&ReplicateTileBits);
  slots[32] = AsSuiteProcedure(&SumRect);
  slots[33] = AsSuiteProcedure(&SumBitsRect);
  slots[34] = AsSuiteProcedure(&SumLookupRect);
  slots[35] = AsSuiteProcedure(&SumStridedRect);
  slots[36] = AsSuiteProcedure(&FindBoundsRect<uint8_t>);
  slots[38] = AsSuiteProcedure(&ReduceBits4<uint8_t>);
  slots[39] = AsSuiteProcedure(&ReduceMasked2<uint8_t>);
  slots[40] = AsSuiteProcedure(&Reduce2<uint8_t, uint8_t>);
  slots[41] = AsSuiteProcedure(&ScaleCopy<uint8_t, uint8_t>);
  // Moves pixels of four bytes whole, without splitting them into samples; slot 76 does the same
  // for eight bytes.
  slots[42] = AsSuiteProcedure(&ScaleCopy<uint32_t, uint32_t>);
  slots[43] = AsSuiteProcedure(&ScaleInterleave3);
  slots[44] = AsSuiteProcedure(&ScaleInterleave4);
  slots[45] = AsSuiteProcedure(&ScaleCopyBits);
  slots[46] = AsSuiteProcedure(&ScaleClearOutOfRange);
  // Expects a curve of 257 entries, in which entry 255 belongs to level 65535. LookupRect16 in
  // slot 62 takes 4097 entries, with entry 4096 at level 32768, so the two can't share a curve.
  slots[47] = AsSuiteProcedure(&LookupRect16Coarse);
  slots[48] = AsSuiteProcedure(&PaintGradient<GradientShape::kReflected, uint8_t>);
  slots[49] = AsSuiteProcedure(&PaintGradient<GradientShape::kAngle, uint8_t>);
  slots[50] = AsSuiteProcedure(&PaintGradient<GradientShape::kDiamond, uint8_t>);
  slots[51] = AsSuiteProcedure(&Interleave3<uint8_t>);
  slots[52] = AsSuiteProcedure(&Interleave4<uint8_t>);
  slots[53] = AsSuiteProcedure(&Deinterleave3<uint8_t>);
  slots[54] = AsSuiteProcedure(&Deinterleave4<uint8_t>);
  slots[56] = AsSuiteProcedure(&Reduce2<uint16_t, uint8_t>);
  // The source type comes first, so this goes from 16 bits down to 8.
  slots[57] = AsSuiteProcedure(&ScaleCopy<uint16_t, uint8_t>);
  slots[58] = AsSuiteProcedure(&SwapBytes16);
  slots[59] = AsSuiteProcedure(&SwapBytes24);
  slots[60] = AsSuiteProcedure(&SwapBytes32);
  // The same function as in slot 16, so a change to it shows in both.
  slots[61] = AsSuiteProcedure(&LookupRect);
  slots[62] = AsSuiteProcedure(&LookupRect16);
  slots[63] = AsSuiteProcedure(&SumRect16);
  slots[64] = AsSuiteProcedure(&InvertRect<uint16_t>);
  slots[65] = AsSuiteProcedure(&Fill<uint16_t>);
  slots[66] = AsSuiteProcedure(&FillRect<uint16_t>);
  slots[67] = AsSuiteProcedure(&CopyStrided<uint16_t>);
  slots[68] = AsSuiteProcedure(&FillStrided<uint16_t>);
  slots[69] = AsSuiteProcedure(&Interleave3<uint16_t>);
  slots[70] = AsSuiteProcedure(&Deinterleave3<uint16_t>);
  slots[71] = AsSuiteProcedure(&Interleave4<uint16_t>);
  slots[72] = AsSuiteProcedure(&Deinterleave4<uint16_t>);
  // Takes a plane descriptor instead of an address with counts and row bytes, and writes to
  // `bounds` only when it returns true.
  slots[73] = AsSuiteProcedure(&FindThresholdBounds<uint8_t>);
  slots[74] = AsSuiteProcedure(&ScaleBitsTo8);
  // The last argument is the address of the eight bytes to repeat, not the value itself.
  slots[75] = AsSuiteProcedure(&Fill64);
  slots[76] = AsSuiteProcedure(&ScaleCopy<uint64_t, uint64_t>);
  slots[77] = AsSuiteProcedure(&OrWords);
  slots[78] = AsSuiteProcedure(&ScaleBitsTo4x16);
  slots[79] = AsSuiteProcedure(&ReduceAlpha<4, uint8_t>);
  slots[80] = AsSuiteProcedure(&ReduceAlpha<5, uint8_t>);
  slots[81] = AsSuiteProcedure(&ReduceWeighted<uint8_t>);
  slots[82] = AsSuiteProcedure(&ReduceBox<uint8_t>);
  slots[83] = AsSuiteProcedure(&UniformValue<uint16_t>);
  slots[84] = AsSuiteProcedure(&PaintGradient<GradientShape::kLinear, uint16_t>);
  slots[85] = AsSuiteProcedure(&PaintGradient<GradientShape::kRadial, uint16_t>);
  slots[86] = AsSuiteProcedure(&PaintGradient<GradientShape::kReflected, uint16_t>);
  slots[87] = AsSuiteProcedure(&PaintGradient<GradientShape::kAngle, uint16_t>);
  slots[88] = AsSuiteProcedure(&PaintGradient<GradientShape::kDiamond, uint16_t>);
  slots[89] = AsSuiteProcedure(&FindBoundsRect<uint16_t>);
  slots[90] = AsSuiteProcedure(&FindThresholdBounds<uint16_t>);
  slots[91] = AsSuiteProcedure(&CountNonZeroRect<uint8_t>);
  slots[92] = AsSuiteProcedure(&CountNonZeroRect<uint16_t>);
  // The total is an int64_t here and in slot 94 but a float in slot 120, since SumOf follows the
  // sample type; the caller has to pass a reference to the matching one.
  slots[93] = AsSuiteProcedure(&MaskedSumRect<uint8_t>);
  slots[94] = AsSuiteProcedure(&MaskedSumRect<uint16_t>);
  slots[95] = AsSuiteProcedure(&ReduceBits4<uint16_t>);
  slots[96] = AsSuiteProcedure(&Reduce2<uint8_t, uint16_t>);
  slots[97] = AsSuiteProcedure(&ReduceBox<uint16_t>);
  slots[98] = AsSuiteProcedure(&ReduceWeighted<uint16_t>);
  slots[99] = AsSuiteProcedure(&ReduceAlpha<4, uint16_t>);
  slots[100] = AsSuiteProcedure(&ReduceAlpha<5, uint16_t>);
  slots[101] = AsSuiteProcedure(&ReplicateTile<uint16_t>);
  slots[102] = AsSuiteProcedure(&RectEquals<uint16_t>);
  slots[103] = AsSuiteProcedure(&Reduce2<uint16_t, uint16_t>);
  slots[104] = AsSuiteProcedure(&ThresholdToBits<uint16_t>);
  slots[105] = AsSuiteProcedure(&LookupThreeOfFour);
  slots[106] = AsSuiteProcedure(&ReduceMasked2<uint16_t>);
  slots[107] = AsSuiteProcedure(&Reduce2<float, float>);
  slots[108] = AsSuiteProcedure(&FillRect<uint32_t>);
  slots[109] = AsSuiteProcedure(&CopyStrided<float>);
  slots[110] = AsSuiteProcedure(&FillStrided<float>);
  slots[111] = AsSuiteProcedure(&Fill<uint32_t>);
  slots[112] = AsSuiteProcedure(&ScaleCopy<float, uint8_t>);
  slots[113] = AsSuiteProcedure(&FindBoundsRect<float>);
  slots[114] = AsSuiteProcedure(&FindThresholdBounds<float>);
  slots[115] = AsSuiteProcedure(&SwapBytes64);
  slots[116] = AsSuiteProcedure(&ScaleCopy<uint16_t, uint16_t>);
  slots[117] = AsSuiteProcedure(&ScaleCopy<float, float>);
  slots[118] = AsSuiteProcedure(&ScaleCopy<float, uint16_t>);
  // Returns a float, unlike the integer sums in slots 32 and 63.
  slots[119] = AsSuiteProcedure(&SumRectFloat);
  slots[120] = AsSuiteProcedure(&MaskedSumRect<float>);
  slots[121] = AsSuiteProcedure(&Interleave3<float>);
  slots[122] = AsSuiteProcedure(&Deinterleave3<float>);
  slots[123] = AsSuiteProcedure(&ReduceBits4<float>);
  slots[124] = AsSuiteProcedure(&InvertRect<float>);
  slots[125] = AsSuiteProcedure(&Reduce2<uint8_t, float>);
  slots[126] = AsSuiteProcedure(&ReduceBox<float>);
  slots[127] = AsSuiteProcedure(&ReduceWeighted<float>);
  slots[128] = AsSuiteProcedure(&ReduceAlpha<4, float>);
  slots[129] = AsSuiteProcedure(&ReduceAlpha<5, float>);
  slots[130] = AsSuiteProcedure(&Deinterleave4<float>);
  slots[131] = AsSuiteProcedure(&ReplicateTile<float>);
  slots[132] = AsSuiteProcedure(&BitsToSamples<uint16_t>);
  slots[133] = AsSuiteProcedure(&BitsToSamples<float>);
  slots[134] = AsSuiteProcedure(&RectEquals<float>);
  slots[135] = AsSuiteProcedure(&UniformValue<float>);
  // Slots 136 and 137 hold the same functions as slots 111 and 108.
  slots[136] = AsSuiteProcedure(&Fill<uint32_t>);
  slots[137] = AsSuiteProcedure(&FillRect<uint32_t>);
  return slots;
}

}  // namespace

SuiteTable Table() {
  // Initialised once even when several threads make the first call, and kept until the program
  // ends, so a view of it stays valid.
  static const auto table = MakeTable();
  return table;
}

}  // namespace MemorySuite
