/*
 * Drags the thumbs of a slider that is bound to the properties "minimum" and "maximum", and checks
 * both values and messages. The fixture sets the properties before it creates the slider, so the
 * thumbs start at 6 + 2 * 29 = 64 and 6 + 2 * 80 = 166.
 */
#include "framework/widgets/double_thumb_slider.h"

#include "tests/framework/dialogs/dialog_fixture.h"
#include "tests/window/driver/without_theme.h"

namespace {

// The track has two pixels a percent, and 0 at x = 6.
class Slider : public DialogTest {
 protected:
  explicit Slider(const VDBasicSuite& basic = StartWindowModule()) : DialogTest(basic) {
    scope.SetInteger("minimum", 29);
    scope.SetInteger("maximum", 80);
    (new DoubleThumbSlider(Node(kKVXUserType, 1, {{"height", 15}})))->AddListener(&listener_);
  }

  void Drag(int32_t from, std::initializer_list<int32_t> stops) {
    user.Move(1, KVXPoint{from, 8});
    user.Press();
    for (int32_t x : stops) user.Move(1, KVXPoint{x, 8});
    user.Release();
  }
  std::pair<int32_t, int32_t> Values() { return {scope.GetInteger("minimum", -1), scope.GetInteger("maximum", -1)}; }

  std::string heard;  // "i" for an intermediate change, "C" for a final one

 private:
  Hearing listener_{
      [this](MessageId message, void*) { heard += message == DoubleThumbSlider::ChangeMessage() ? 'C' : 'i'; }};
};

TEST_F(Slider, ADragTellsOfEachStepAndOnceOfItsEnd) {
  // The thumb keeps its distance to the pointer: gripped 2 pixels right of 166 and let go at 148,
  // it ends at 146, which is 70.
  Drag(168, {158, 148});
  EXPECT_EQ(Values(), std::pair(29, 70));
  EXPECT_EQ(heard, "iiC");
  // Positions beyond the track are held to 0 and 100, and the thumbs may pass each other.
  Drag(62, {300});
  Drag(146, {-9});
  EXPECT_EQ(Values(), std::pair(100, 0));
}

TEST_F(Slider, AClickOrAMissChangesNothing) {
  // One pixel is less than a percent, and 100 lies between the thumbs, so neither drag is heard.
  Drag(64, {65});
  Drag(100, {120});
  EXPECT_EQ(heard, "");
  user.Drag(1, {64, 4}, {64, 12});  // the thumb stays on its pixel, and mustn't creep
  EXPECT_EQ(Values(), std::pair(29, 80));
}

TEST_F(Slider, FollowsItsPropertiesAndTheRightThumbAnswersFirst) {
  scope.SetInteger("maximum", 29);
  EXPECT_EQ(heard, "C");
  // Both thumbs lie at 64 now, and the maximum is the one that moves, to (106 - 6) / 2 = 50.
  Drag(64, {106});
  EXPECT_EQ(Values(), std::pair(29, 50));
}

class SliderWithoutTheme : public Slider {
 protected:
  SliderWithoutTheme() : Slider(WithoutTheme(StartWindowModule())) {}
};

TEST_F(SliderWithoutTheme, FillsItsTrackBetweenTheThumbs) {
  const auto is_filled = [&](int32_t x) {
    user.WaitForIdle();
    const Snapshot track = user.Grab(1);
    // x = 20 lies left of both thumbs and gives the colour of the empty track to compare with.
    return track.At(x * track.scale, 3 * track.scale) != track.At(20 * track.scale, 3 * track.scale);
  };
  EXPECT_TRUE(is_filled(140));
  EXPECT_FALSE(is_filled(190));
  scope.SetInteger("maximum", 50);
  EXPECT_FALSE(is_filled(140));
}

}  // namespace
