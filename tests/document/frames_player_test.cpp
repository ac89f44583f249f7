#include "document/frames_player.h"

#include <gmock/gmock.h>

#include <vector>

#include "foundation/exceptions.h"
#include "framework/core/properties/property_scope.h"
#include "imaging/core/animation/animation.h"
#include "imaging/core/image/image.h"
#include "imaging/core/layers/pixel_layer.h"
#include "imaging/core/register_core.h"
#include "imaging/pixels/colors/rgb_color_space.h"

using testing::ElementsAre;

namespace {

class FramesPlayer : public testing::Test {
 protected:
  static void SetUpTestSuite() { RegisterImagingCore(); }

  FramesPlayer() : image_(std::make_unique<CImage>(4, 4)), player_([this] { return now_; }) {
    const Tamarind::ImageTileArray pixels({0, 0, 4, 4}, Tamarind::RGBColorSpace::Instance(), 0, 255, true);
    image_->AddLayer(std::make_unique<Tamarind::PixelLayer>(pixels));
    Tamarind::Animation& animation = Tamarind::GetAnimation(*image_);
    for (int i = 0; i < 2; ++i) animation.DuplicateFrame(0);
    for (int frame = 0; frame < 3; ++frame) animation.SetFrameDelay(frame, 10 * frame);
    animation.SetCurrentFrame(1);
    player_.SetImage(image_.get());
    player_.SetRefreshHandler([this] { shown_.push_back(Tamarind::GetAnimation(*image_).GetCurrentFrame()); });
  }

  std::unique_ptr<CImage> image_;
  uint64_t now_ = 5000;
  CFramesPlayer player_;
  std::vector<int32_t> shown_;
};

TEST_F(FramesPlayer, PlaysAsOftenAsTheAnimationLoops) {
  Tamarind::GetAnimation(*image_).SetLoopCount(2);
  player_.Play();
  player_.SpendTime();  // the first frame has no delay
  player_.SpendTime();  // the second one has
  EXPECT_THAT(shown_, ElementsAre(0, 1));
  for (int turn = 0; turn < 20; ++turn, now_ += 100) PumpIdlers();
  EXPECT_THAT(shown_, ElementsAre(0, 1, 2, 0, 1, 2));
  EXPECT_FALSE(player_.IsPlaying());
}

TEST_F(FramesPlayer, StopsWhenTheImageChanges) {
  player_.Play();
  now_ += 1000;
  player_.SpendTime();
  EXPECT_TRUE(player_.IsPlaying());
  image_->GetLayer(0).SetOpacity(100);
  EXPECT_FALSE(player_.IsPlaying());
  player_.Play();
  image_.reset();
  EXPECT_FALSE(player_.IsPlaying());
  player_.SpendTime();
}

TEST_F(FramesPlayer, StopsAtACancelAndAtItsEnd) {
  const auto is_published = [] { return GetGlobalProperties().GetInteger("AnimationsPlaying", -1); };
  player_.Play();
  EXPECT_EQ(is_published(), 1);
  player_.SetRefreshHandler([] { throw CancelException(); });
  now_ += 1000;
  EXPECT_THROW(player_.SpendTime(), CancelException);
  EXPECT_FALSE(player_.IsPlaying());
  EXPECT_EQ(is_published(), 0);
  {
    CFramesPlayer other;
    other.SetImage(image_.get());
    other.Play();
  }
  EXPECT_EQ(is_published(), 0);
}

TEST_F(FramesPlayer, StepsInBothDirections) {
  EXPECT_TRUE(player_.SetCurrentFrame(-1));
  EXPECT_FALSE(player_.SetCurrentFrame(3));
  player_.Play();  // what is shown stays for a moment
  player_.SpendTime();
  player_.Step(-1);
  EXPECT_THAT(shown_, ElementsAre(1, 0, 2));
}

}  // namespace
