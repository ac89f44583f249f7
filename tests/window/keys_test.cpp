// Keys and the wheel, as people use them without having read about them.
#include <gmock/gmock.h>

#include <chrono>
#include <fstream>
#include <sstream>
#include <thread>

#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

namespace {

void CancelWithEscape(Driver& user) {
  EXPECT_FALSE(user.HasProgramEnded());
  std::this_thread::sleep_for(std::chrono::milliseconds(600));
  user.Key("Esc");
  EXPECT_TRUE(user.HasProgramEnded());
}

TEST(Keys, ReturnPressesTheButtonThatHasTheFocus) {
  const TemporaryHome home;
  const std::filesystem::path file = home.path() / "badge.gif";
  std::ofstream(file) << "old";
  home.RunWindow({home.CopySample("badge.png"), "--format", "gif", "--out", home.path()}, [](Driver& user) {
    user.Click("Save");
    user.Key("Return");
    user.WaitForDialog("Replace Files");
    while (!user.Read("Cancel").focused) user.Key("Tab");
    user.Key("Return");
    EXPECT_TRUE(user.Find("Done"));

    user.Choose("Optimized file format", "JPEG");
    while (!user.Read("Cancel").focused) user.Key("Shift+Tab");
    user.Hold("Alt");
    user.Key("Return");
    user.Hold("");
    EXPECT_EQ(user.Read("Optimized file format").text, "GIF");
  });
  EXPECT_EQ(std::filesystem::file_size(file), 3u);
}

TEST(Keys, SpaceIsForTheHandOnceThePointerLeads) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("badge.png"), "--format", "jpeg"}, [](Driver& user) {
    constexpr const char* kFormat = "Optimized file format";
    const auto opens_a_list = [&] {
      user.Key("Space");
      const bool is_open = user.IsMenuOpen();
      if (is_open) user.Key("Esc");
      return is_open;
    };
    user.Choose(kFormat, "GIF");
    EXPECT_FALSE(opens_a_list());
    user.Key("Tab");
    user.Key("Shift+Tab");
    EXPECT_TRUE(opens_a_list());
    user.Click("Hand Tool (H)");  // which leaves the focus where it is
    EXPECT_FALSE(opens_a_list());
    user.Enter("Colors", "8");
    user.Move("Panels");
    EXPECT_TRUE(opens_a_list());  // that of the next control
    user.Move("Previews");
    EXPECT_FALSE(opens_a_list());
  });
}

TEST(Keys, EscapeTakesBackAnEditAndOnlyThenCancels) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("badge.png"), "--format", "jpeg", "--quality", "42"}, [](Driver& user) {
    constexpr KVXPoint kText{8, 12}, kArrow{60, 12};
    const std::pair<KVXPoint, std::vector<const char*>> edits[] = {
        {kText, {"7"}}, {kText, {"7", "Return"}}, {kArrow, {"End"}}, {kText, {"7", "Up", "Alt+Down", "Right", "Esc"}}};
    for (const auto& [place, keys] : edits) {
      user.Click("Quality", place);
      for (const char* key : keys) user.Key(key);
      user.Key("Esc");
      EXPECT_EQ(user.Read("Quality").text, "42") << keys.size();
    }
    user.Choose("Zoom Level", "50%");
    user.Key("Esc");
    EXPECT_EQ(user.Read("Zoom Level").text, "100%");
    user.Click("Optimize Menu");
    user.SetWaiting(false);
    for (int press = 0; press < 2; ++press) user.Key("Esc");  // once too often
    user.SetWaiting(true);
    user.WaitForIdle();
    CancelWithEscape(user);
  });
}

TEST(Keys, EscapeAndTheCloseBoxAskBeforeChangesAreLost) {
  const TemporaryHome home;
  const std::string photo = home.CopySample("photo.png"), boat = home.CopySample("boat.json"),
                    page = home.CopySample("layout.json");
  const struct {
    const std::string& source;
    const char* steps;
    bool asks;
  } cases[] = {
      {photo, "choose 15 JPEG; hold Alt; wait; click Remember; hold; choose 15 GIF; choose 15 JPEG", false},
      {photo, "click Transparency", true},
      {photo, "choose \"Optimize Menu\" \"Convert to sRGB\"", true},
      {photo, "click \"Image Size\"; enter Width 480; key Tab", true},
      {boat, "choose 161 Once", true},
      {boat, "choose 161 Once; choose 161 Forever", false},
      {boat, "choose 161 Once; hold Alt; wait; click Reset; hold; expect 161 Forever", false},
      {page, "key K; key Ctrl+A", false},
      {page, "click \"Image Size\"; enter 65 400; click Apply; wait; enter 65 800; click Apply", false},
      {page, "double-click \"Preview 1\" 465 500; enter Name band; click OK", true},
  };
  for (const auto& [source, steps, asks] : cases) {
    SCOPED_TRACE(steps);
    home.RunWindow({source, "--format", "gif"}, [&, steps = steps, asks = asks](Driver& user) {
      std::ostringstream out;
      RunSteps(user, steps, out);
      if (!asks) return CancelWithEscape(user);
      std::this_thread::sleep_for(std::chrono::milliseconds(600));
      for (const char* answer : {"Esc", "Return"}) {
        answer == std::string("Esc") ? user.Key("Esc") : user.Close();
        EXPECT_TRUE(user.Find("Keep Editing"));
        user.Key(answer);
        EXPECT_TRUE(user.Find("Done"));
      }
      user.Close();
      user.Click("Close");
      EXPECT_TRUE(user.HasProgramEnded());
    });
  }
  for (const char* typed : {"click Colors; key Ctrl+A; type 80",
                            "click \"Image Size\"; click \"Constrain Proportions\"; click Width; type 300"}) {
    SCOPED_TRACE(typed);
    home.RunWindow({photo, "--format", "gif", "--width", "480"}, [&](Driver& user) {
      std::ostringstream out;
      RunSteps(user, typed, out);
      user.Close();
      EXPECT_TRUE(user.Find("Keep Editing"));
      user.Click("Close");
    });
  }
}

TEST(Keys, WhatIsTypedReplacesANumberThatWasClickedOrChanged) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("badge.png"), "--format", "jpeg", "--quality", "42"}, [](Driver& user) {
    constexpr KVXPoint kText{40, 12}, kArrow{60, 12};
    const auto type = [&](const char* text) {
      user.Type(text);
      user.Key("Return");
      return user.Read("Quality").text;
    };
    user.Click("Quality", kText);
    EXPECT_EQ(type("80"), "80");
    user.Click("Quality", kArrow);
    for (const char* key : {"Home", "Return"}) user.Key(key);
    EXPECT_EQ(type("33"), "33");
    user.Key("Backspace");
    EXPECT_EQ(type(""), "33");
    EXPECT_EQ(type("7"), "7");
    user.Click("Quality", kText);
    EXPECT_EQ(type("5"), "5");
    for (int click = 0; click < 2; ++click) user.Click("Quality", kText);  // the second one places the caret
    EXPECT_EQ(type("2"), "52");
    user.Key("Tab");
    user.RightClick("Quality", kText);
    user.Key("Esc");  // closes its menu
    EXPECT_EQ(type("6"), "6");
  });
}

TEST(Keys, ANumberLeavesTheWindowItsLettersUntilSomethingIsTyped) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("badge.png"), "--format", "jpeg"}, [](Driver& user) {
    constexpr const char* kZoom = "Zoom Level";
    user.Choose(kZoom, "50%");
    user.Key("K");
    EXPECT_EQ(user.Read("Slice Select Tool (K)").value, 1);
    user.Key("Tab");
    user.Key("Shift+Tab");
    user.Key("Space");
    EXPECT_TRUE(user.Read(kZoom).focused);
    EXPECT_EQ(user.Read(kZoom).text, "50%");
    user.Type("fi");
    EXPECT_EQ(user.Read(kZoom).text, "fi");
    EXPECT_EQ(user.Read("Slice Select Tool (K)").value, 1);
  });
}

TEST(Keys, EscapeStopsAnAnimationAndOnlyThenCancels) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("boat.json"), "--format", "gif"}, [](Driver& user) {
    user.WaitForIdle();
    user.Click("Plays animation");
    user.Key("Esc");
    EXPECT_TRUE(user.Find("Plays animation"));
    CancelWithEscape(user);
  });
}

TEST(Keys, EscapeGivesUpADragAndOnlyThenCancels) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("layout.json"), "--format", "gif"}, [](Driver& user) {
    user.WaitForIdle();
    user.Key("K");
    user.Key("Ctrl+A");
    const std::string of_all = user.Read("Preview 1").text;
    user.Move("Preview 1", KVXPoint{100, 100});
    user.Press();
    user.Move("Preview 1", KVXPoint{120, 120});
    user.Key("Esc");
    user.Release();
    EXPECT_EQ(user.Read("Preview 1").text, of_all);
    CancelWithEscape(user);
  });
}

TEST(Keys, ReturnInAFieldConfirmsASmallDialogButNotTheWindow) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("photo.png"), "--format", "jpeg"}, [](Driver& user) {
    user.Choose("Optimize Menu", "Optimize to File Size...");
    user.Key("Ctrl+A");
    user.Type("20");
    user.Key("Return");
    EXPECT_EQ(user.GetTitle(), "Trimwell & Devices");
    EXPECT_LT(user.Read("Quality").value, 40);
    user.Click("Quality", KVXPoint{8, 12});
    user.Type("9");
    user.Key("Return");
    EXPECT_EQ(user.CountDialogs(), 1);
  });
}

TEST(Wheel, MovesThePictureAndZoomsAtThePointer) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("photo.png"), "--format", "jpeg"}, [](Driver& user) {
    constexpr KVXPoint kPointer{200, 300};
    constexpr int32_t kTurn = 60;
    user.Resize(1068, 680);
    const auto look = [&](int32_t right, int32_t down) {
      return user.Grab("Preview 1").At(kPointer.x + right, kPointer.y + down);
    };
    const uint32_t below = look(0, kTurn), beside = look(kTurn, kTurn);
    user.Turn("Preview 1", -1, kPointer);
    EXPECT_EQ(look(0, 0), below);
    user.Hold("Shift");
    user.Turn("Preview 1", -1, kPointer);
    EXPECT_EQ(look(0, 0), beside);
    user.Hold("Ctrl");
    user.Turn("Preview 1", 1, kPointer);
    EXPECT_EQ(user.Read("Zoom Level").text, "200%");
    EXPECT_EQ(look(0, 0), beside);
  });
}

}  // namespace
