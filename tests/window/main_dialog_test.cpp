// From the editor's call to the main dialog and back.
#include <gmock/gmock.h>

#include <fstream>

#include "tests/window/program_driver.h"

namespace {

using testing::HasSubstr;

std::string ReadText(const std::filesystem::path& path) {
  std::ifstream file(path);
  return std::string(std::istreambuf_iterator<char>(file), {});
}

TEST(MainDialog, DoneKeepsTheSettingsAndCancelChangesNothing) {
  const TemporaryHome home;
  const std::string document = home.CopySample("boat.json"), action = home.path() / "done.action";
  const std::string untouched = ReadText(document);
  const auto run = [&](std::vector<std::string> arguments, const char* shown, const char* button) {
    const ProgramResult result = home.RunWindow(std::move(arguments), [&](Driver& user) {
      user.WaitForIdle();
      EXPECT_THAT(user.Read("Preview 1").text, HasSubstr(shown));
      user.Click(button);
    });
    EXPECT_EQ(result.status, 0) << result.err;
  };
  run({document, "--format", "gif", "--colors", "9"}, "9 colors", "Cancel");
  EXPECT_EQ(ReadText(document), untouched);
  run({document, "--format", "gif", "--colors", "11", "--record", action}, "11 colors", "Done");
  EXPECT_THAT(ReadText(action), HasSubstr("remember"));
  run({home.CopySample("badge.png"), "--format", "jpeg"}, "JPEG", "Done");
  run({document}, "11 colors", "Cancel");
}

TEST(MainDialog, OnlyWhatTheUserChoseIsUsedNext) {
  const TemporaryHome home;
  const std::string picture = home.CopySample("badge.png"), document = home.CopySample("boat.json");
  const struct {
    std::vector<std::string> arguments;
    const char* format;
    const char* choice;
    const char* button;
  } windows[] = {
      {{picture, "--format", "wbmp"}, "WBMP", "WBMP", "Cancel"},
      {{picture, "--format", "wbmp"}, "WBMP", "WBMP", "Done"},
      {{picture}, "PNG-24", "PNG-24", "Done"},  // still a new user's
      {{picture}, "PNG-24", "GIF", "Done"},
      {{picture}, "GIF", "WBMP", "Done"},
      {{document}, "GIF", "GIF", "Done"},
      {{picture, "--format", "jpeg"}, "JPEG", "GIF", "Cancel"},
      {{picture}, "WBMP", "WBMP", "Cancel"},
  };
  for (const auto& window : windows)
    home.RunWindow(window.arguments, [&](Driver& user) {
      EXPECT_EQ(user.Read("Optimized file format").text, window.format) << testing::PrintToString(window.arguments);
      user.Choose("Optimized file format", window.choice);
      user.Click(window.button);
    });

  const auto tune_jpeg = [&](const char* found, const char* quality, const char* button) {
    home.RunWindow({picture}, [&](Driver& user) {
      user.Choose("Optimized file format", "JPEG");
      EXPECT_EQ(user.Read("Quality").text, found);
      user.Enter("Quality", quality);
      user.Click(button);
    });
  };
  tune_jpeg("60", "33", "Done");
  tune_jpeg("33", "22", "Cancel");
  tune_jpeg("33", "33", "Cancel");
}

TEST(MainDialog, LightsTheButtonOfAMenuOnlyUnderThePointer) {
  const TemporaryHome home;
  home.RunWindow({home.CopySample("badge.png")}, [](Driver& user) {
    user.Move("Save");
    const Snapshot at_rest = user.Grab("Optimize Menu");
    user.Move("Optimize Menu");
    EXPECT_NE(user.Grab("Optimize Menu").pixels, at_rest.pixels);
    user.Click("Optimize Menu");
    user.Move("Save");
    user.Choose("Convert to sRGB");
    EXPECT_EQ(user.Grab("Optimize Menu").pixels, at_rest.pixels);
  });
}

TEST(MainDialog, KeysAtTheStartOfferToEraseThePreferences) {
  const struct {
    const char* keys;
    const char* answer;
    bool stay;
  } cases[] = {{"Ctrl+Alt+Shift", nullptr, true},
               {"Ctrl+Alt+S", nullptr, true},
               {"Ctrl+Alt", "No", true},
               {"Ctrl+Alt", "Yes", false}};
  const TemporaryHome home;
  const std::string picture = home.CopySample("badge.png");
  home.RunWindow({picture}, [](Driver& user) { user.Click("2-Up"); });
  for (const auto& row : cases) {
    Driver().Hold(row.keys);
    home.RunWindow({picture}, [&](Driver& user) {
      user.Hold("Ctrl");
      EXPECT_EQ(user.GetTitle() == "Warning", row.answer != nullptr) << row.keys;
      if (row.answer) user.Click(row.answer);
      user.WaitForDialog("Trimwell & Devices");
      EXPECT_EQ(user.Find("Preview 2"), row.stay) << row.keys;
    });
  }
}

TEST(MainDialog, AsksBeforeALargePicture) {
  const TemporaryHome home;
  const std::string picture = home.path() / "large.png";
  ASSERT_EQ(std::system(("convert -size 2751x2750 xc:red " + picture).c_str()), 0);
  const ProgramResult result = home.RunWindow({picture}, [](Driver& user) { user.Click("No"); });
  EXPECT_THAT(result.out + result.err, HasSubstr("no pictures were saved"));
}

}  // namespace
