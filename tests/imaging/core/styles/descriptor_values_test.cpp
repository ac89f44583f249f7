#include "imaging/core/styles/descriptor_values.h"

#include <gtest/gtest.h>

#include "foundation/exceptions.h"
#include "imaging/core/layers/blending/blend_mode_keys.h"
#include "imaging/pixels/patterns/effects_point.h"

using Tamarind::ColorCode;

namespace {

TEST(DescriptorValues, RoundAndSaturate) {
  const std::pair<double, int> opacities[] = {{50, 128}, {100, 255}, {0.2, 1}, {101, 255}, {-3, 0}};
  for (const auto& [percent, byte] : opacities) EXPECT_EQ(GetOpacityByte(percent), byte) << percent;
  const std::pair<double, int32_t> numbers[] = {{-2.5, -163840}, {1.000008, 65537}, {1e9, INT32_MAX}};
  for (const auto& [number, fixed] : numbers) EXPECT_EQ(GetFixed(number), fixed) << number;

  EXPECT_NEAR(GetUnitDouble(MakeOpacityValue(191)), 74.90196, 1e-5);
  EXPECT_EQ(MakePercentValue(1, 4), Value(25.0, "percentUnit"));
  EXPECT_EQ(GetPercentScaled(25.0, 8), 2);
  EXPECT_EQ(GetUnitFixed(MakeFixedValue(98305, "pixelsUnit")), 98305);
  EXPECT_EQ(GetFixed(2), 131072);
  EXPECT_THROW(GetUnitFixed(2), NanoTrellis::AssertionFailedException);
}

TEST(DescriptorValues, NameBlendModes) {
  for (int32_t code = 12000; code <= 12038; ++code) {
    const Value value = MakeBlendModeValue(BlendMode(code));
    if (code == 12022 || code == 12027 || (code >= 12029 && code <= 12031))
      EXPECT_TRUE(value.IsVoid()) << code;
    else
      EXPECT_EQ(LookupEnumCode(kBlendModeCodes, value), code);
  }
  EXPECT_EQ(MakeBlendModeValue(BlendMode::kNormal), BuildEnumValue("_BlnM", "_Nrml"));
  EXPECT_EQ(LookupEnumCode(kBlendModeCodes, MakeBevelStyleValue(1)), 0);
}

TEST(DescriptorValues, NameChannelsByTheirModel) {
  const Value gray = MakeChannelValue(-1, ColorCode::kHSB);
  EXPECT_EQ(gray, BuildEnumValue("_Chnl", "_Gry_", "_Chnl"));
  EXPECT_EQ(LookupChannel(gray, ColorCode::kRGB), -1);
  EXPECT_EQ(LookupChannel(gray, ColorCode::kHSB), 0);
  EXPECT_EQ(LookupChannel(MakeChannelValue(3, ColorCode::kCMYK), ColorCode::kHSB), 3);
  EXPECT_TRUE(MakeChannelValue(-1, ColorCode::kLab).IsVoid());
}

TEST(EffectsPoint, HasADifference) { EXPECT_EQ((EffectsPoint{3, 1} - EffectsPoint{0.5, 4}), (EffectsPoint{2.5, -3})); }

}  // namespace
