#include <gtest/gtest.h>

#include "tests/linear_pictures.h"
#include "tests/window/program_driver.h"

namespace {

constexpr int32_t kViewMenu = 12, kSwatch = 8, kMatteMenu = 135;

}  // namespace

// Our screen counts as sRGB, so the editor's drawing must then match the plug-in's own: in place, in colour, and in the
// checkerboard behind the badge.
TEST(ColorCompensation, TheEditorDrawsThePreview) {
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

// With its document's profile a result looks as the document does, whether its colours were converted or not. The
// eyedropper takes the result's colour also from the original.
TEST(ColorCompensation, ConvertsColorsOnce) {
  for (const auto& [option, blue] : {std::pair{"--srgb", 0xBCu}, {"--no-srgb", 0x80u}}) {
    const TemporaryHome home;
    const std::string picture = home.path() / "linear.png";
    const std::string draw = "convert -size 60x60 xc:'#808080' PNG24:" + picture;
    ASSERT_EQ(std::system((draw + " && " + kMakeLinear + picture).c_str()), 0);
    home.RunWindow({picture, "--format", "png-24", option}, [blue = blue](Driver& user) {
      const auto look = [&](const char* view, const char* method) {
        user.Click(view);
        user.Choose(kViewMenu, method);
        user.WaitForIdle();
        const Snapshot pane = user.Grab("Preview 1");
        return pane.At(pane.width / 2, (pane.height - 50) / 2) & 0xFF;
      };
      EXPECT_EQ(look("Optimized", "Uncompensated Color"), blue);
      EXPECT_EQ(look("Optimized", "Use Document Color Profile"), 0xBCu);
      EXPECT_EQ(look("Original", "Use Document Color Profile"), 0xBCu);
      user.Key("I");
      user.Click("Preview 1");
      const Snapshot swatch = user.Grab(kSwatch);
      EXPECT_EQ(swatch.At(swatch.width / 2, swatch.height / 2) & 0xFF, blue);
    });
  }
}

// A matte is sRGB, and the eyedropper's colour may be in the space of the document.
TEST(ColorCompensation, AMatteThatWasPickedFromThePictureMatchesIt) {
  for (const char* option : {"--embed-profile", "--srgb", "--no-srgb"}) {
    const TemporaryHome home;
    const std::string picture = home.path() / "half.png";
    const std::string draw = "convert -size 60x60 xc:none -fill '#C08040' -draw 'rectangle 0,0 29,59' PNG32:" + picture;
    ASSERT_EQ(std::system((draw + " && " + kMakeLinear + picture).c_str()), 0);
    home.RunWindow({picture, "--format", "jpeg", "--quality", "100", option}, [option](Driver& user) {
      user.Click("Optimized");
      user.WaitForIdle();
      Snapshot pane = user.Grab("Preview 1");
      const int32_t middle = pane.width / 2, y = (pane.height - 50) / 2;
      user.Key("I");
      user.Click("Preview 1", KVXPoint{middle - 15, y});
      user.Choose(kMatteMenu, "Eyedropper Color");
      user.WaitForIdle();
      pane = user.Grab("Preview 1");
      EXPECT_EQ(pane.At(middle + 15, y), pane.At(middle - 15, y)) << option;
    });
  }
}
