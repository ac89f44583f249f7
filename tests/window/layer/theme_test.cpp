#include "host/window/look/theme.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace window {
namespace {

// As WCAG measures it.
double GetLuminance(const QColor& color) {
  const auto to_light = [](double part) {
    return part <= 0.04045 ? part / 12.92 : std::pow((part + 0.055) / 1.055, 2.4);
  };
  return 0.2126 * to_light(color.redF()) + 0.7152 * to_light(color.greenF()) + 0.0722 * to_light(color.blueF());
}

double GetContrast(const QColor& a, const QColor& b) {
  const auto [dark, light] = std::minmax({GetLuminance(a), GetLuminance(b)});
  return (light + 0.05) / (dark + 0.05);
}

TEST(Theme, CanBeReadInBothLooks) {
  for (const bool dark : {true, false}) {
    SetDarkTheme(dark);
    const Theme& theme = CurrentTheme();
    EXPECT_GE(GetContrast(theme.accent_text, theme.accent), 4.5) << dark;
    EXPECT_GE(GetContrast(theme.text, theme.window), 4.5) << dark;
    EXPECT_GE(GetContrast(theme.dim, theme.window), 4.5) << dark;
    EXPECT_GE(GetContrast(theme.accent, theme.window), 3) << dark << ": the ring around what has the focus";
  }
}

}  // namespace
}  // namespace window
