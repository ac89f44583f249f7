// Previews of large pictures take seconds, in which the window goes on working.
#include <gmock/gmock.h>

#include "tests/window/program_driver.h"

namespace {

class LongPreview : public testing::Test {
 protected:
  // The steps begin while a preview is being made.
  void Open(const std::function<void(Driver&)>& steps) {
    const std::string picture = home_.path() / "large.png";
    const std::string photo = home_.CopySample("photo.png");
    ASSERT_EQ(std::system(("convert " + photo + " -sample 2700x2700! " + picture).c_str()), 0);
    home_.RunWindow({picture, "--format", "jpeg"}, [&](Driver& user) {
      user.WaitForIdle();
      user.SetWaiting(false);
      user.Choose("Optimized file format", "PNG-24");
      user.WaitForWork();
      steps(user);
    });
  }

  const TemporaryHome home_;
};

TEST_F(LongPreview, GivesWayToAClickAndBeginsAgain) {
  Open([](Driver& user) {
    user.Click("Original");
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 1").text, testing::HasSubstr("Original"));
    user.Click("Optimized");
    user.WaitForWork();  // as it had been stopped
    user.Close();
    user.Click("Keep Editing");
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 1").text, testing::ContainsRegex("PNG-24\n[0-9.]+[KM]"));
  });
}

TEST_F(LongPreview, LikeASearchForAFileSizeEndsWhenTheWindowIsClosed) {
  Open([](Driver& user) {
    user.WaitForIdle();
    user.Choose("Optimize Menu", "Optimize to File Size...");
    user.Key("Return");
    user.WaitForWork();
    user.Close();
    user.Click("Keep Editing");
    EXPECT_THAT(user.Read("Preview 1").text, testing::StartsWith("PNG-24"));
  });
}

TEST_F(LongPreview, ComesAfterAllWhenItWasStoppedAndItsPaneIsClicked) {
  Open([](Driver& user) {
    for (int press = 0; press < 2; ++press) user.Key("Esc");  // in a hurry
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 1").text, testing::StartsWith("PNG-24\n--"));
    user.Click("Preview 1");
    user.WaitForWork();
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 1").text, testing::ContainsRegex("PNG-24\n[0-9.]+[KM]"));
  });
}

TEST_F(LongPreview, LeavesEscapeToWhatLiesAboveAndBeginsAgain) {
  Open([](Driver& user) {
    user.Click("Optimized file format");
    user.WaitForWork();
    user.Key("Esc");
    user.WaitForIdle();
    EXPECT_FALSE(user.IsMenuOpen());
    EXPECT_THAT(user.Read("Preview 1").text, testing::ContainsRegex("PNG-24\n[0-9.]+[KM]"));
    user.Choose("Optimized file format", "PNG-8");
    user.Choose("Optimize Menu", "Edit Output Settings...");
    user.WaitForDialog("Output Settings");
    user.WaitForWork();
    user.Key("Esc");
    user.WaitForIdle();
    EXPECT_THAT(user.Read("Preview 1").text, testing::ContainsRegex("PNG-8\n.*\n[0-9.]+[KM]"));
  });
}

}  // namespace
