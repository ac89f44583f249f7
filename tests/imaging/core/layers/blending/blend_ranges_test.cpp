/*
 * Checks pairs of brightness ranges, one for a layer and one for what underlies it: the weights
 * they give, their binary and descriptor forms, their interpolation and the test for defaults. A
 * range has four limits; weights rise between the first two and fall between the last two.
 */
#include "imaging/core/layers/blending/blend_ranges.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "foundation/streams/read_stream.h"
#include "foundation/values/descriptor_stream.h"
#include "imaging/pixels/colors/color_record.h"
#include "tests/imaging/record_bytes.h"

using Tamarind::ColorCode;

namespace {

TEST(BlendRanges, WeighBrightnesses) {
  // The slopes fit 255 * steps / (width + 1), rounded down. From 0 to 50, value 0 gives 255 * 1 /
  // 51 = 5 and value 49 gives 250; from 200 to 255, value 255 still gives 255 / 56 = 4. When the
  // black limits lie above the white ones, the values between them get 0 and both ends stay full.
  const struct {
    BlendRange range;
    std::vector<std::pair<int, int>> weights;
  } kCases[] = {
      {{}, {{0, 255}, {255, 255}}},
      {{0, 50, 255, 255}, {{0, 5}, {49, 250}, {50, 255}}},
      {{0, 0, 200, 255}, {{200, 255}, {201, 250}, {255, 4}}},
      {{100, 100, 50, 50}, {{50, 255}, {51, 0}, {99, 0}, {100, 255}}},
  };
  for (const auto& [range, weights] : kCases)
    for (const auto& [value, weight] : weights) EXPECT_EQ(range.MakeWeights()[size_t(value)], weight) << value;
}

TEST(BlendRanges, ReadShortAndLongBlocks) {
  // The big-endian length is 6. Four bytes fill the first range, and the two left over are too few
  // for the next, which keeps its default. They are still consumed, so 77 comes next.
  std::vector<uint8_t> bytes = {0, 0, 0, 6, 1, 2, 3, 4, 5, 6, 77};
  SReadStream stream(bytes, std::endian::big);
  BlendRanges ranges;
  ranges.Read(stream);
  EXPECT_EQ(ranges[0].layer, (BlendRange{1, 2, 3, 4}));
  EXPECT_EQ(ranges[0].underlying, BlendRange());
  EXPECT_EQ(stream.ReadByte(), 77);

  // Five pairs of eight bytes use 40 of the 44; the extra four must be skipped, leaving one byte.
  bytes.assign(4 + 44 + 1, 9);
  std::copy_n("\0\0\0\x2C", 4, bytes.begin());
  SReadStream longer(bytes, std::endian::big);
  ranges.Read(longer);
  EXPECT_EQ(ranges[4].underlying, (BlendRange{9, 9, 9, 9}));
  EXPECT_EQ(longer.GetRemaining(), 1u);
}

TEST(BlendRanges, KeepInADescriptorThePairsThatTheModelNames) {
  BlendRanges all;
  for (uint8_t i = 0; i < BlendRanges::kPairCount; ++i) all[i] = {{i, 10, 20, 30}, {40, 50, 60, uint8_t(70 + i)}};
  const std::pair<ColorCode, std::string_view> rows[] = {
      {ColorCode::kRGB, "xxxx-"}, {ColorCode::kCMYK, "xxxxx"}, {ColorCode::kLab, "-xxx-"}, {ColorCode::kGray, "-x---"}};
  for (const auto& [model, kept] : rows) {
    const ValueDictionary descriptor{{"_Blnd", all.WriteDescriptorList(model)}};
    const auto bytes = WrittenBy([&](SWriteStream& stream) { WriteActionDescriptor(stream, descriptor); });
    SReadStream stream(bytes, std::endian::big);
    // Starting from the full set proves that reading resets the pairs missing from the list. The
    // numbers i and 70 + i would reveal pairs that changed places.
    BlendRanges read = all;
    read.ReadDescriptorList(ReadActionDescriptor(stream).Get("_Blnd").GetList(), model);
    for (size_t i = 0; i < kept.size(); ++i) EXPECT_EQ(read[i], kept[i] == 'x' ? all[i] : BlendRanges::Pair{}) << kept;
  }
  EXPECT_EQ(BlendRanges().WriteDescriptorList(ColorCode::kRGB).GetCount(), 0u);
}

TEST(BlendRanges, ReadListsOfFourNumbers) {
  BlendRanges ranges, expected;
  // The list of three numbers is ignored but keeps its place, so the second list still goes to the
  // underlying range. 260 is cut to a byte, 4.
  ranges.ReadRangesList({{"_Rngs", ValueList{ValueList{1, 2, 3}, ValueList{1, 2, 3, 260}}}});
  expected[0].underlying = {1, 2, 3, 4};
  EXPECT_EQ(ranges, expected);
  EXPECT_THROW(ranges.ReadRangesList({{"_Rngs", ValueList{1}}}), NanoTrellis::AssertionFailedException);
}

TEST(BlendRanges, InterpolateAndTellDefaults) {
  BlendRanges to;
  to[2].underlying = {1, 100, 200, 255};
  // Halfway from the default 255 to 200 is 227.5, which rounds up to 228, as 0.5 does to 1.
  const BlendRanges between = BlendRanges::Interpolate({}, to, 0.5);
  EXPECT_EQ(between[2].underlying, (BlendRange{1, 50, 228, 255}));
  // The change in pair 2 goes unnoticed with the number 2 and counts with 4. The flag decides
  // whether pair 0 counts, even when the number is 0.
  EXPECT_TRUE(between.IsDefault(true, 2));
  EXPECT_FALSE(between.IsDefault(true, 4));
  to[0].layer.black_low = 1;
  EXPECT_TRUE(to.IsDefault(false, 2));
  EXPECT_FALSE(to.IsDefault(true, 0));
}

}  // namespace
