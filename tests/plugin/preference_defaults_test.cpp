#include "plugin/preference_defaults.h"

#include <gtest/gtest.h>

namespace {

TEST(PreferenceDefaultsTest, FillOnlyWhatIsMissing) {
  PropertyScope preferences("Preferences");
  preferences.SetInteger("DownloadSpeed", 56600);
  preferences.SetInteger("Saving/IncludeCopyright", 0);
  InitPreferenceDefaults(preferences);
  EXPECT_EQ(preferences.GetInteger("DownloadSpeed", -1), 56600);
  EXPECT_EQ(preferences.GetInteger("Saving/IncludeCopyright", -1), 0);
  EXPECT_EQ(preferences.GetInteger("Saving/IncludeCompSettings", -1), 1);
  EXPECT_EQ(preferences.GetInteger("CheckerBoardSize", -1), 8);
  EXPECT_EQ(preferences.GetUnicodeString("Prefs/4Up3rd/Settings").UTF8(), "Auto");
}

TEST(PreferenceDefaultsTest, BeginAnewWhereTheSavedOnesAreDamaged) {
  for (const char* key : {"Prefs", "CheckerBoardSize", "ForegroundColor"}) {
    PropertyScope preferences("Preferences");
    preferences.SetValue(key, Value("text"));
    InitPreferenceDefaults(preferences);
    EXPECT_EQ(preferences.GetInteger("CheckerBoardSize", -1), 8) << key;
    EXPECT_EQ(preferences.GetUnicodeString("Prefs/4Up3rd/Settings").UTF8(), "Auto") << key;
  }
}

}  // namespace
