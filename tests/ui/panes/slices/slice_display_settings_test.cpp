#include "ui/panes/slices/slice_display_settings.h"

#include <gtest/gtest.h>

#include "framework/core/properties/property_scope.h"
#include "ui/panes/slices/line_colors.h"

TEST(SliceDisplay, ScreensPullTowardsWhite) {
  const struct {
    int32_t percent;
    uint8_t black, gray;
  } cases[] = {{0, 0, 128}, {20, 51, 153}, {100, 255, 255}, {-5, 0, 128}, {2'000'000'000, 255, 255}};
  for (const auto& [percent, black, gray] : cases) {
    const ScreenTable table = MakeScreenTable(percent);
    EXPECT_EQ(std::tuple(table[0], table[128], table[255]), std::tuple(black, gray, 255)) << percent;
  }
}

TEST(SliceDisplay, FollowsThePreferences) {
  PropertyScope& preferences = GetGlobalProperties();
  CSliceDisplaySettings& settings = CSliceDisplaySettings::Instance();
  settings.SetLinesOnly(true);
  settings.SetLineColor({10, 20, 30, 255});
  preferences.SetInteger("SliceInfoOpacity", 50);
  preferences.SetInteger("SliceInfoSize", 2);
  preferences.SetValue("UserSliceScreen", NanoTrellis::UnicodeString(u"nonsense"));
  EXPECT_EQ(settings.GetContrastColor(), (NativeQuad{255, 255, 255, 255}));
  EXPECT_EQ(settings.GetBadgeOpacity(), 127);
  EXPECT_EQ(settings.GetBadgeSize(), BadgeSize::kLarge);
  EXPECT_EQ(settings.GetUserScreen(), MakeScreenTable(20));
  EXPECT_TRUE(settings.IsLinesOnly());
  EXPECT_FALSE(preferences.HasProperty("ShowSliceLinesOnly"));

  preferences.ResetValues();
  settings.Reload();
  EXPECT_FALSE(settings.IsLinesOnly());
  EXPECT_EQ(settings.GetBadgeOpacity(), 255);
  EXPECT_EQ(CLineColors::GetName(CLineColors::FindColor(settings.GetLineColor(), true)).ToNativeString(), "Light Blue");
  EXPECT_EQ(CLineColors::FindColor({240, 128, 64, 255}, true), CLineColors::kNotFound);
}
