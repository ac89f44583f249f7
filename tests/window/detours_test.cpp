// The window shows what it will save, whatever the user has looked at and tried before.
#include <gmock/gmock.h>

#include <random>
#include <sstream>

#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

namespace {

// Each can follow any other.
constexpr const char* kWays[] = {"click Original",
                                 "click Optimized",
                                 "click 2-Up",
                                 "click 4-Up",
                                 "click \"Preview 1\"",
                                 "click 4-Up; click \"Preview 3\"",
                                 "click 2-Up; choose Preset Original; click Original",
                                 "choose Preset \"Photo, balanced\"",
                                 "click Optimized; choose 15 GIF; enter 22 16; click 2-Up",
                                 "click Optimized; choose 15 PNG-8; choose 20 Custom; click 4-Up",
                                 "hold Alt; wait; click Reset; hold",
                                 "hold Alt; wait; click Remember; hold",
                                 "click Optimized; double-click \"Preview 1\" 465 500; enter Name band; click OK"};

std::string ReadPanes(Driver& user) {
  std::string texts;
  for (const char* pane : {"Preview 1", "Preview 2", "Preview 3", "Preview 4"})
    if (user.Find(pane)) texts += user.Read(pane).text + '\n';
  return texts;
}

// As the panes write it.
std::string DescribeSize(const Files& images) {
  double size = 0;
  for (const auto& [name, bytes] : images)
    if (!name.ends_with(".html") && !name.ends_with("spacer.gif")) size += double(bytes.size());
  char text[32];
  std::snprintf(text, sizeof text, "\n%.4g", (size < 1024 ? size : size / 1024) + 1e-9);  // halves go up
  return text;
}

TEST(Detours, EndWithWhatTheWindowShowsAndAReplayGivesAgain) {
  const TemporaryHome home;
  const std::string saved = home.path() / "saved/", again = home.path() / "again/",
                    recording = home.path() / "a.action";
  std::mt19937 random(4);
  for (int round = 0; round < 16; ++round) {
    const bool is_page = round % 2 == 1;
    const std::string document = home.CopySample(is_page ? "layout.json" : "badge.png");
    std::string steps;
    for (int i = 0; i < 8; ++i) steps += std::string(kWays[random() % (std::size(kWays) - !is_page)]) + "; ";
    SCOPED_TRACE(document + ": " + steps);
    for (const std::string& folder : {saved, again}) std::filesystem::remove_all(folder);
    std::string shown;
    const ProgramResult result = home.RunWindow({document, "--record", recording, "--out", saved}, [&](Driver& user) {
      std::ostringstream out;
      user.WaitForIdle();
      RunSteps(user, "resize 1068 800; key K; " + steps, out);
      if (!user.Find("Preview 2") && ReadPanes(user).starts_with("Original")) user.Click("2-Up");
      user.WaitForIdle();
      shown = ReadPanes(user);
      user.Click("Save");
      user.WaitForDialog("Save Optimized As");
      if (user.Read("Slices").enabled) user.Choose("Slices", "Selected Slices");
      user.Key("Return");
    });
    EXPECT_EQ(result.status, 0) << result.err;
    const Files files = ReadFiles(saved);
    EXPECT_THAT(shown, testing::HasSubstr(DescribeSize(files)));
    EXPECT_EQ(home.Run({document, "--replay", recording, "--out", again}).status, 0);
    EXPECT_TRUE(ReadFiles(again) == files);
  }
}

}  // namespace
