#include "imaging/suites/memory/memory_suite.h"

#include <array>

namespace MemorySuite {
namespace {

std::array<SuiteProcedure, 138> MakeTable() {
  std::array<SuiteProcedure, 138> slots{};
  slots[0] = AsSuiteProcedure(&Move);
  slots[1] = AsSuiteProcedure(&CopyRect<uint8_t>);
  slots[3] = AsSuiteProcedure(&Fill<uint8_t>);
  slots[4] = AsSuiteProcedure(&FillRect<uint8_t>);
  slots[5] = AsSuiteProcedure(&FillWords);
  slots[7] = AsSuiteProcedure(&Invert);
  slots[8] = AsSuiteProcedure(&InvertRect<uint8_t>);
  slots[10] = AsSuiteProcedure(&FillStrided<uint8_t>);
  slots[11] = AsSuiteProcedure(&CopyStrided<uint8_t>);
  slots[15] = AsSuiteProcedure(&Lookup);
  slots[16] = AsSuiteProcedure(&LookupRect);
  slots[17] = AsSuiteProcedure(&AllBytesEqual);
  slots[18] = AsSuiteProcedure(&RectEquals<uint8_t>);
  slots[19] = AsSuiteProcedure(&UniformByte);
  slots[20] = AsSuiteProcedure(&UniformValue<uint8_t>);
  slots[21] = AsSuiteProcedure(&RectsEqual);
  slots[29] = AsSuiteProcedure(&FindNonExtremeBounds);
  slots[30] = AsSuiteProcedure(&ReplicateTile<uint8_t>);
  slots[32] = AsSuiteProcedure(&SumRect);
  slots[33] = AsSuiteProcedure(&SumBitsRect);
  slots[34] = AsSuiteProcedure(&SumLookupRect);
  slots[35] = AsSuiteProcedure(&SumStridedRect);
  slots[36] = AsSuiteProcedure(&FindBoundsRect<uint8_t>);
  slots[47] = AsSuiteProcedure(&LookupRect16Coarse);
  slots[51] = AsSuiteProcedure(&Interleave3);
  slots[52] = AsSuiteProcedure(&Interleave4);
  slots[53] = AsSuiteProcedure(&Deinterleave3);
  slots[54] = AsSuiteProcedure(&Deinterleave4);
  slots[58] = AsSuiteProcedure(&SwapBytes16);
  slots[59] = AsSuiteProcedure(&SwapBytes24);
  slots[60] = AsSuiteProcedure(&SwapBytes32);
  slots[61] = AsSuiteProcedure(&LookupRect);
  slots[62] = AsSuiteProcedure(&LookupRect16);
  slots[63] = AsSuiteProcedure(&SumRect16);
  slots[64] = AsSuiteProcedure(&InvertRect<uint16_t>);
  slots[65] = AsSuiteProcedure(&Fill<uint16_t>);
  slots[66] = AsSuiteProcedure(&FillRect<uint16_t>);
  slots[67] = AsSuiteProcedure(&CopyStrided<uint16_t>);
  slots[68] = AsSuiteProcedure(&FillStrided<uint16_t>);
  slots[73] = AsSuiteProcedure(&FindThresholdBounds<uint8_t>);
  slots[75] = AsSuiteProcedure(&Fill64);
  slots[77] = AsSuiteProcedure(&OrWords);
  slots[83] = AsSuiteProcedure(&UniformValue<uint16_t>);
  slots[89] = AsSuiteProcedure(&FindBoundsRect<uint16_t>);
  slots[90] = AsSuiteProcedure(&FindThresholdBounds<uint16_t>);
  slots[91] = AsSuiteProcedure(&CountNonZeroRect<uint8_t>);
  slots[92] = AsSuiteProcedure(&CountNonZeroRect<uint16_t>);
  slots[93] = AsSuiteProcedure(&MaskedSumRect<uint8_t>);
  slots[94] = AsSuiteProcedure(&MaskedSumRect<uint16_t>);
  slots[101] = AsSuiteProcedure(&ReplicateTile<uint16_t>);
  slots[102] = AsSuiteProcedure(&RectEquals<uint16_t>);
  slots[105] = AsSuiteProcedure(&LookupThreeOfFour);
  slots[108] = AsSuiteProcedure(&FillRect<uint32_t>);
  slots[109] = AsSuiteProcedure(&CopyStrided<float>);
  slots[110] = AsSuiteProcedure(&FillStrided<float>);
  slots[111] = AsSuiteProcedure(&Fill<uint32_t>);
  slots[113] = AsSuiteProcedure(&FindBoundsRect<float>);
  slots[114] = AsSuiteProcedure(&FindThresholdBounds<float>);
  slots[115] = AsSuiteProcedure(&SwapBytes64);
  slots[119] = AsSuiteProcedure(&SumRectFloat);
  slots[120] = AsSuiteProcedure(&MaskedSumRect<float>);
  slots[124] = AsSuiteProcedure(&InvertRect<float>);
  slots[131] = AsSuiteProcedure(&ReplicateTile<float>);
  slots[134] = AsSuiteProcedure(&RectEquals<float>);
  slots[135] = AsSuiteProcedure(&UniformValue<float>);
  slots[136] = AsSuiteProcedure(&Fill<uint32_t>);
  slots[137] = AsSuiteProcedure(&FillRect<uint32_t>);
  return slots;
}

}  // namespace

SuiteTable Table() {
  static const auto table = MakeTable();
  return table;
}

}  // namespace MemorySuite
