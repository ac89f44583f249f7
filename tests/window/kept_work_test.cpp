// What the user has done in the window, and then looks away from.
#include <gtest/gtest.h>

#include <sstream>

#include "tests/window/driver/steps.h"
#include "tests/window/program_driver.h"

TEST(WorkInTheWindow, IsThereAfterALookElsewhere) {
  // Preview 3 begins with half the quality of the settings. 40 is the quality, 20 how colours are reduced.
  constexpr const char* kTune = "click 4-Up; wait; click \"Preview 3\"; enter 40 33; wait; ";
  constexpr const char* kLockColor = "click Optimized; wait; click 52 27 9; click 56; wait; ";
  const std::vector<std::string> jpeg = {"--format", "jpeg", "--quality", "60"},
                                 gif = {"--format", "gif", "--colors", "8"};
  const struct {
    std::vector<std::string> options;
    std::string steps;
  } cases[] = {
      {jpeg, std::string(kTune) + "click \"Preview 2\"; click Optimized; wait; expect 40 60; click 2-Up; wait; "
                                  "click 4-Up; wait; expect 40 60; expect \"Preview 3\" \"33 quality\""},
      {jpeg, std::string(kTune) + "click Original; wait; click 4-Up; wait; expect 40 33; "
                                  "expect \"Preview 2\" \"60 quality\""},
      {jpeg, std::string(kTune) + "click Optimized; enter 40 80; wait; click 4-Up; wait; "
                                  "expect \"Preview 3\" \"40 quality\""},
      {gif, std::string(kLockColor) + "choose 15 JPEG; choose 13 Lossless; choose 15 GIF; wait; "
                                      "choose 51 \"Unlock All Colors\""},
      {gif, std::string(kLockColor) + "choose 20 Custom; enter 25 40; choose 15 WBMP; choose 15 PNG-8; wait; "
                                      "expect 20 Custom; expect 25 40; choose 51 \"Unlock All Colors\""},
      // Escape takes back what the slider or the arrows did, and the next one would cancel.
      {jpeg, "enter 40 33; click 40 60 12; key Right; key Return; wait; expect 40 34; key Esc; wait; expect 40 33"},
      {jpeg, "enter 40 33; click 40 10 12; key Up; key Shift+Up; wait; expect 40 44; key Esc; wait; expect 40 33"},
  };
  const TemporaryHome home;
  const std::string photo = home.CopySample("photo.png");
  for (auto [options, steps] : cases) {
    SCOPED_TRACE(steps);
    options.push_back(photo);
    std::ostringstream out;
    const ProgramResult result = home.RunWindow(options, [&, &steps = steps](Driver& user) {
      user.WaitForIdle();
      RunSteps(user, steps, out);
    });
    EXPECT_EQ(result.status, 0) << result.err;
  }
}
