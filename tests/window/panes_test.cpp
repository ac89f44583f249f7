// The previews and their tools, in the running program.
#include <gmock/gmock.h>

#include <fstream>

#include "tests/formats/decoded_picture.h"
#include "tests/linear_pictures.h"
#include "tests/window/program_driver.h"

namespace {

using testing::HasSubstr;
using testing::Not;

constexpr int32_t kMenu = 12, kOptimizeMenu = 14, kZoomField = 80, kSwatch = 8;

DecodedPicture ReadPng(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  return DecodePng(std::vector<uint8_t>(std::istreambuf_iterator<char>(file), {}));
}

uint32_t ColorAt(const DecodedPicture& picture, int32_t x, int32_t y) {
  return picture.pixels.at(size_t(y * picture.width + x)).ToNumber() & 0xFFFFFF;
}

// Whether the first 200 x 150 pixels of a pane are those of the picture from a point on, each whole on the screen.
testing::AssertionResult Shows(Driver& user, const char* pane, const DecodedPicture& picture, KVXPoint from,
                               int32_t zoom = 1) {
  const Snapshot shot = user.Grab(pane);
  for (int32_t y = 0; y < 150 * shot.scale; ++y)
    for (int32_t x = 0; x < 200 * shot.scale; ++x)
      if (shot.At(x + shot.scale, y + shot.scale) !=
          ColorAt(picture, (from.x + x / shot.scale) / zoom, (from.y + y / shot.scale) / zoom))
        return testing::AssertionFailure() << pane << " differs at " << x << ", " << y;
  return testing::AssertionSuccess();
}

class Panes : public testing::Test {
 protected:
  void Open(const char* sample, std::vector<std::string> options, const char* view,
            const std::function<void(Driver&)>& steps) {
    options.push_back(home_.CopySample(sample));
    const ProgramResult result = home_.RunWindow(options, [&](Driver& user) {
      user.WaitForIdle();
      user.Resize(1068, 680);
      user.Click(view);
      user.WaitForIdle();
      steps(user);
    });
    EXPECT_EQ(result.status, 0) << result.err;
  }

  TemporaryHome home_;
  const std::filesystem::path photo_path_ = home_.CopySample("photo.png");
  const DecodedPicture photo_ = ReadPng(photo_path_);
};

TEST_F(Panes, ShowTheFileAndScrollTogether) {
  const std::filesystem::path out = home_.path() / "out";
  ASSERT_EQ(home_.Run({photo_path_, "--format", "png-8", "--colors", "16", "--out", out}).status, 0);
  const DecodedPicture saved = ReadPng(out / "photo.png");
  Open("photo.png", {"--format", "png-8", "--colors", "16"}, "2-Up", [&](Driver& user) {
    EXPECT_THAT(user.Read("Preview 2").text,
                HasSubstr(std::to_string(std::filesystem::file_size(out / "photo.png") / 1024) + "."));
    EXPECT_TRUE(Shows(user, "Preview 2", saved, {0, 0}));
    user.Drag("Preview 2", {100, 100}, {70, 80});
    EXPECT_TRUE(Shows(user, "Preview 1", photo_, {30, 20}));
    EXPECT_TRUE(Shows(user, "Preview 2", saved, {30, 20}));

    // Beyond the edge the hand lets go, until it is back where it held the picture.
    user.Move("Preview 2", KVXPoint{100, 100});
    user.Press();
    user.Move("Preview 2", KVXPoint{200, 100});
    user.Move("Preview 2", KVXPoint{125, 100});
    user.Release();
    EXPECT_TRUE(Shows(user, "Preview 1", photo_, {5, 20}));
  });
}

TEST_F(Panes, ChangeAllAtOnceWithTheView) {
  Open("photo.png", {"--format", "jpeg"}, "4-Up", [](Driver& user) {
    const KVXRect area = user.Read("Previews").bounds;
    for (const char* view : {"Original", "4-Up", "Original", "4-Up"}) {
      const std::vector<uint32_t> before = user.Grab("Previews").pixels;
      const std::vector<Snapshot> film = user.Film(area, [&] { user.Click(view); });
      const std::vector<uint32_t> after = user.Grab("Previews").pixels;
      for (const Snapshot& picture : film)
        EXPECT_TRUE(picture.pixels == before || picture.pixels == after) << view << " of " << film.size();
    }
  });
}

TEST_F(Panes, KeepTheSettingsOfAnActivePaneThatGoes) {
  Open("photo.png", {"--format", "jpeg", "--quality", "80"}, "4-Up", [&](Driver& user) {
    EXPECT_THAT(user.Read("Preview 3").text, HasSubstr("40 quality"));
    user.Click("Preview 4");
    EXPECT_THAT(user.Read("Preview 2").text, HasSubstr("80 quality"));
    user.Click("2-Up");
    user.WaitForIdle();
    EXPECT_FALSE(user.Find("Preview 3"));
    EXPECT_THAT(user.Read("Preview 2").text, HasSubstr("20 quality"));
  });
  EXPECT_EQ(home_.RunWindow({photo_path_}, [](Driver& user) { EXPECT_TRUE(user.Find("Preview 2")); }).status, 0);
}

TEST_F(Panes, AreChosenByAClickButNotByADragOfTheHand) {
  Open("photo.png", {"--format", "jpeg", "--quality", "80"}, "4-Up", [&](Driver& user) {
    const auto quality = [&] { return user.Read("Quality").value; };
    user.Drag("Preview 4", {100, 100}, {70, 80});
    EXPECT_TRUE(Shows(user, "Preview 1", photo_, {30, 20}));
    user.Move("Preview 4", KVXPoint{100, 100});
    user.Press();
    user.Move("Preview 4", KVXPoint{70, 100});
    user.Move("Preview 4", KVXPoint{100, 100});  // and back
    user.Release();
    EXPECT_EQ(quality(), 80);
    user.Click("Quality");
    user.Key("Ctrl+A");
    user.Type("70");
    user.Click("Preview 4");
    EXPECT_EQ(quality(), 20);
    user.Key("Z");
    user.Click("Preview 2");
    EXPECT_EQ(quality(), 70);
    EXPECT_EQ(user.Read(kZoomField).value, 100);
  });
}

TEST_F(Panes, TakeTheSliceToolAndTheEyedropperAtTheFirstClick) {
  Open("layout.json", {"--format", "jpeg", "--quality", "80"}, "4-Up", [](Driver& user) {
    const KVXPoint logo{40, 30}, lake{100, 200};
    user.Key("K");
    user.Click("Preview 2", logo);
    user.Click("Preview 3", lake);
    user.Choose("Optimized file format", "GIF");
    user.Click("Preview 3", logo);
    EXPECT_EQ(user.Read("Optimized file format").text, "JPEG");
    EXPECT_EQ(user.Read("Quality").value, 40);
    const std::vector<uint32_t> swatch = user.Grab(kSwatch).pixels;
    user.Key("I");
    user.Click("Preview 4", lake);
    EXPECT_NE(user.Grab(kSwatch).pixels, swatch);
    user.Click("Preview 1", logo);  // a colour of the original is for the version that has the frame
    EXPECT_EQ(user.Read("Quality").value, 20);
    user.Key("H");
    user.Click("Preview 1", logo);  // now the original has it
    user.Key("I");
    user.Click("Preview 1", logo);
    EXPECT_EQ(user.Read("Quality").value, 20);
  });
}

TEST_F(Panes, AllFollowTheConversionOfColors) {
  Open("badge.png", {"--format", "jpeg"}, "4-Up", [](Driver&) {});
  const std::string badge = home_.path() / "badge.png";
  ASSERT_EQ(std::system((kMakeLinear + badge).c_str()), 0);
  home_.RunWindow({badge, "--format", "jpeg", "--embed-profile"}, [](Driver& user) {
    user.WaitForIdle();  // in 4-Up from the start
    const std::string before = user.Read("Preview 4").text;
    user.Choose(kOptimizeMenu, "Convert to sRGB");
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 4").text, testing::AllOf(Not(HasSubstr("--")), testing::Ne(before)));
  });
}

TEST_F(Panes, TheirTabsKeepTheKeyboardOnlyForArrowKeys) {
  Open("photo.png", {"--format", "jpeg"}, "Original", [](Driver& user) {
    EXPECT_TRUE(user.Read("Previews").focused);
    for (const char* key : {"Shift+Tab", "Right", "Right", "Right"}) user.Key(key);
    EXPECT_TRUE(user.Find("Preview 4"));
    const Snapshot after_arrows = user.Grab("View");
    for (const char* key : {"Tab", "Shift+Tab"}) user.Key(key);
    EXPECT_TRUE(after_arrows.pixels == user.Grab("View").pixels) << "the focus ring is gone";
  });
}

TEST_F(Panes, TellNoColorOnceADialogHasTakenThePointerAway) {
  Open("layout.json", {"--format", "gif"}, "Optimized", [](Driver& user) {
    constexpr int32_t kHex = 93;
    const std::string none = user.Read(kHex).text;
    user.Move("Preview 1");
    EXPECT_NE(user.Read(kHex).text, none);
    user.DoubleClick("Preview 1");
    user.Click("Cancel");
    user.WaitForIdle();
    EXPECT_EQ(user.Read(kHex).text, none);
  });
}

TEST_F(Panes, ZoomByToolKeyAndMenu) {
  Open("photo.png", {}, "Original", [&](Driver& user) {
    const auto zoom = [&] { return user.Read(kZoomField).value; };
    const KVXRect pane = user.Read("Preview 1").bounds;
    const KVXPoint half_area{(pane.right - pane.left - 2) / 2, (pane.bottom - pane.top - 52) / 2};
    user.Key("Z");
    user.Drag("Preview 1", {297, 201}, {301, 301});
    user.WaitForIdle();
    EXPECT_TRUE(Shows(user, "Preview 1", photo_, {600 - half_area.x, 600 - half_area.y}, 2));
    user.Hold("Alt");
    user.Click("Preview 1");
    user.Hold("");
    EXPECT_EQ(zoom(), 100);
    user.Key("Ctrl+0");
    EXPECT_LT(zoom(), 100);
    const double fitting = zoom();
    user.DoubleClick(6);
    EXPECT_EQ(zoom(), 100);
    user.Key("Ctrl+-");
    EXPECT_EQ(zoom(), 66.66);
    user.RightClick("Preview 1");
    user.Choose("Fit on Screen");
    EXPECT_EQ(zoom(), fitting);
    user.RightClick("Preview 1");
    EXPECT_THAT(user.ReadMenu(), Not(testing::Contains("Browser Dither")));
    user.Choose("1600%");
    user.Click("Preview 1");
    EXPECT_EQ(zoom(), 1600);
  });
}

TEST_F(Panes, FollowTheirMenuAndGiveTheirColors) {
  Open("photo.png", {"--format", "png-24"}, "Optimized", [&](Driver& user) {
    const auto picked = [&] {
      const Snapshot swatch = user.Grab(kSwatch);
      return swatch.At(swatch.width / 2, swatch.height / 2);
    };
    user.Key("I");
    user.Drag("Preview 1", {5, 5}, {41, 91});
    EXPECT_EQ(picked(), ColorAt(photo_, 40, 90));
    user.Choose(kMenu, "Size/Download Time (2 Mbps)");
    user.Choose(kMenu, "Browser Dither");
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 1").text, HasSubstr("sec @ 2 Mbps"));
    user.Click("Preview 1", KVXPoint{41, 91});
    EXPECT_EQ((picked() >> 16) % 51 + (picked() >> 8 & 255) % 51 + (picked() & 255) % 51, 0u);
    user.Click(kSwatch);
    user.Type("123456");
    user.Key("Return");
    EXPECT_EQ(picked(), 0x123456u);
  });
}

TEST_F(Panes, StayWithoutBrowserDitherOnceItIsOff) {
  Open("photo.png", {"--format", "png-24"}, "2-Up", [&](Driver& user) {
    for (const char* view : {"4-Up", "2-Up"}) {
      user.Choose(kMenu, "Browser Dither");
      user.Click(view);
      user.WaitForIdle();
    }
    EXPECT_TRUE(Shows(user, "Preview 2", photo_, {0, 0}));
  });
}

TEST_F(Panes, OfferTheUsersOwnColorsTheNextTime) {
  Open("badge.png", {}, "Optimized", [](Driver& user) {
    user.Click(kSwatch);
    user.Enter("HTML", "#123456");
    user.Click("Add to Custom Colors");
    user.Click("OK");
  });
  Open("badge.png", {}, "Optimized", [](Driver& user) {
    user.Click(kSwatch);
    user.Click("Add to Custom Colors", KVXPoint{13, -44});  // the first of them
    EXPECT_EQ(user.Read("HTML").text, "#123456");
  });
}

TEST_F(Panes, HideAutomaticSlices) {
  Open("layout.json", {"--format", "gif"}, "Optimized", [&](Driver& user) {
    const std::vector<uint32_t> before = user.Grab("Preview 1").pixels;
    for (const bool hidden : {true, false}) {
      user.Choose(kMenu, "Hide Auto Slices");
      EXPECT_EQ(user.Grab("Preview 1").pixels != before, hidden);
    }
  });
}

TEST_F(Panes, TellTheSizeOfTheSelectedSlices) {
  Open("layout.json", {"--format", "gif"}, "Optimized", [&](Driver& user) {
    const auto text_after_click = [&](KVXPoint point) {
      user.Click("Preview 1", point);
      return user.Read("Preview 1").text;
    };
    const std::string logo = text_after_click({100, 40}), lake = text_after_click({100, 200});
    EXPECT_NE(logo, lake);
    user.Hold("Shift");
    EXPECT_NE(text_after_click({100, 40}), lake);
    EXPECT_EQ(text_after_click({100, 200}), logo);
  });
}

}  // namespace
