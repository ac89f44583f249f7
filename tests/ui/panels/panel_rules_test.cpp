#include <gmock/gmock.h>

#include "document/composite_color.h"
#include "target_settings/color_tables/color_table.h"
#include "ui/panels/info_panel.h"
#include "ui/panels/size_rules.h"

using testing::ElementsAre;

TEST(SizeRules, LimitBothSidesInProportion) {
  const std::tuple<ImageSize, ImageSize, double> cases[] = {{{4000, 2000}, {8192, 4096}, 204.8},
                                                            {{512, 512}, {8192, 8192}, 1600},
                                                            {{3, 1000}, {24, 8192}, 819.2},
                                                            {{30000, 1}, {30000, 1}, 100}};
  for (const auto& [original, largest, percent] : cases) {
    EXPECT_EQ(GetSizeLimits(original).largest, largest);
    EXPECT_DOUBLE_EQ(GetSizeLimits(original).largest_percent, percent);
  }
}

TEST(SizeRules, RoundTheOtherSideToAPixelAtLeast) {
  const std::pair<ImageSize, ImageSize> cases[] = {{SizeForWidth({4000, 3000}, 1000), {1000, 750}},
                                                   {SizeForWidth({1000, 3}, 100), {100, 1}},
                                                   {SizeForHeight({3, 2}, 1), {2, 1}},
                                                   {SizeForPercent({30000, 1}, 0.01), {3, 1}},
                                                   {SizeForPercent({4000, 3000}, 35.05), {1402, 1052}}};
  for (const auto& [size, expected] : cases) EXPECT_EQ(size, expected);
  EXPECT_FALSE(IsWorthApplying({8, 8}, {8, 8}, {8, 8}, true));
  EXPECT_TRUE(IsWorthApplying({8, 8}, {4, 4}, {4, 4}, true));
  EXPECT_TRUE(IsWorthApplying({8, 8}, {4, 4}, {8, 8}, false));
}

TEST(InfoLine, ShowsWhatIsKnownOfAColour) {
  ColorTable table;
  for (uint32_t color : {0x00000000u, 0xFF10F000u}) table.Append(NativeQuad::FromNumber(color));
  const NativeQuad green = NativeQuad::FromNumber(0xFF01FA00);
  EXPECT_THAT(DescribeColorSample({true, green}, table), ElementsAre("1", "250", "0", "255", "01FA00", "1"));
  EXPECT_THAT(DescribeColorSample({true, {}}, table), ElementsAre("--", "--", "--", "0", "--", "0"));
  EXPECT_THAT(DescribeColorSample({false, green}, table), testing::Each("--"));
  EXPECT_EQ(DescribeColorSample({true, green}, {}).back(), "--");
}
