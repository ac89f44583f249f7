#include "platform/locale.h"

#include <gtest/gtest.h>

#include <clocale>

TEST(Locale, LeavesTheProcessAlone) {
  std::string before = setlocale(LC_ALL, nullptr);
  EXPECT_FALSE(platform::GetUserNumberSigns().decimal_point.empty());
  EXPECT_LT(platform::CompareTexts("a", "b"), 0);
  EXPECT_EQ(platform::CompareTexts("a", "a"), 0);
  EXPECT_FALSE(platform::FormatDate(0, true).empty());
  EXPECT_EQ(setlocale(LC_ALL, nullptr), before);
}
