#include <gtest/gtest.h>

#include "tests/window/program_driver.h"

// Our screen counts as sRGB, so the editor's drawing must then match the plug-in's own: in place, in colour, and in the
// checkerboard behind the badge.
TEST(ColorCompensation, TheEditorDrawsThePreview) {
  constexpr int32_t kViewMenu = 12;
  const TemporaryHome home;
  home.RunWindow({home.CopySample("badge.png"), "--format", "gif"}, [](Driver& user) {
    const auto look = [&](const char* method) {
      user.Choose(kViewMenu, method);
      user.WaitForIdle();
      return user.Grab("Preview 1").pixels;
    };
    const std::vector<uint32_t> own = look("Uncompensated Color");
    EXPECT_TRUE(look("Standard Windows Color") == own);
    EXPECT_FALSE(look("Standard Macintosh Color") == own);
  });
}
