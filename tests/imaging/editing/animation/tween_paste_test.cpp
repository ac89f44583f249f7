/*
 * Checks the two operations that make frames out of others: tweening, which computes frames
 * between two given ones, and pasting, which brings frames of one image into another. The tables
 * give frames recognisable positions and delays, so the resulting lists show where a frame came
 * from and whether it was inserted, overwritten or dropped. The image is put back from a copy
 * before a case runs, because both operations change the frame list and the current frame.
 */
#include "imaging/core/animation/paste_frames.h"
#include "imaging/core/image/layer_id_list.h"
#include "imaging/core/image/layer_links.h"
#include "tests/imaging/editing/animation/animation_fixture.h"

using namespace Tamarind;
using testing::ElementsAre;

namespace {

TEST_F(AnimationTest, TweensBetweenFrames) {
  // Together with the first frame this makes five, at 0, 12, 50, 50 and 48, with their index as
  // delay.
  for (const int32_t place : {12, 50, 50, 48}) {
    AddFrames(1);
    top.SetOrigin({place, 0});
  }
  animation.SetCurrentFrame(2);
  const CImage before = image;
  // Three new frames between 0 and 12 step by 12 / 4 = 3, take the delay of the first and push the
  // shown frame from 2 to 5. From the last frame the tween runs on to frame 0 instead of index 1:
  // 48, 32, 16. Between 1 and 4 the two existing frames are recomputed as 24 and 36 and the count
  // of 7 is ignored. Going backwards from frame 3, an end past the list or a negative count
  // changes nothing.
  const struct {
    int32_t from, to, new_frames;
    std::vector<int32_t> places, delays;
    int32_t current;
  } cases[] = {{0, 1, 3, {0, 3, 6, 9, 12, 50, 50, 48}, {0, 0, 0, 0, 1, 2, 3, 4}, 5},
               {4, 1, 2, {0, 12, 50, 50, 48, 32, 16}, {0, 1, 2, 3, 4, 4, 4}, 2},
               {1, 4, 7, {0, 12, 24, 36, 48}, {0, 1, 1, 1, 4}, 2},
               {3, 1, 2, {0, 12, 50, 50, 48}, {0, 1, 2, 3, 4}, 2},
               {1, 9, 2, {0, 12, 50, 50, 48}, {0, 1, 2, 3, 4}, 2},
               {0, 1, -1, {0, 12, 50, 50, 48}, {0, 1, 2, 3, 4}, 2}};
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    image = before;
    animation.TweenFrames(c.from, c.to, {.new_frames = c.new_frames});
    EXPECT_EQ(Places(), c.places);
    EXPECT_EQ(Delays(), c.delays);
    EXPECT_EQ(animation.GetCurrentFrame(), c.current);
  }
}

TEST_F(AnimationTest, TweensLightOpacityAndStyle) {
  // A single frame leaves nothing to tween.
  EXPECT_FALSE(animation.CanTweenFrames({}));
  image.SetGlobalAngle(170);
  top.SetVisible(false);
  AddFrames(1);
  image.SetGlobalAngle(-170);
  CLayerSettings last = top.GetSettings();
  last.SetVisible(true);
  last.SetOpacity(200);
  last.SetFillOpacity(55);
  last.SetEffects(MakeShadow());
  last.SetOrigin({8, 0});
  top.SetSettings(last);

  const LayerIDList only_top{top_id};
  animation.TweenFrames(0, 1, {.new_frames = 1, .position = false, .only_layers = &only_top});
  const CLayerSettings between = InFrame(1);
  // The angle takes the short way round, from 170 over 180 to -170, and not through 0.
  EXPECT_EQ(animation.GetFrameGlobalAngle(1), 180);
  EXPECT_TRUE(between.GetVisible());
  // The hidden layer of frame 0 counts as opacity 0, so halfway to 200 is 100, while the fill goes
  // from 255 to 55 by way of 155.
  EXPECT_EQ(between.GetOpacity(), 100);
  EXPECT_EQ(between.GetFillOpacity(), 155);
  EXPECT_NEAR(between.GetEffects().GetDropShadowOpacity(), last.GetEffects().GetDropShadowOpacity() / 2, 1);
  EXPECT_EQ(between.Origin().x, 0);
  EXPECT_FALSE(animation.IsLayerVisibleInFrame(bottom.GetLayerID(), 1));

  // The new frame doesn't know the bottom layer, which so fades out towards it.
  animation.TweenFrames(0, 1, {.new_frames = 2});
  // Two new frames divide 255 into thirds, and the second of them, at index 2, has 85 left.
  EXPECT_EQ(animation.GetLayerSettingsInFrame(bottom.GetLayerID(), 2).GetOpacity(), 85);
}

TEST_F(AnimationTest, PastesAmongTheSelectedFrames) {
  for (int32_t frame = 1; frame < 4; ++frame) {
    AddFrames(1);
    top.SetOrigin({frame, 0});
  }
  const CImage before = image;
  CImage source = image;
  for (int32_t frame = 0; frame < 3; ++frame) {
    GetAnimation(source).SetCurrentFrame(frame);
    GetAnimation(source).SetFrameDelay(frame, 10 + frame);
    source.GetLayer(1).SetOrigin({10 + frame, 0});
  }
  // kBefore and kReplace show the first pasted frame, kAfter and kOver the last. kOver keeps the
  // delays of the frames it overwrites, and frames left over go in behind them: 12 follows 11 with
  // its own delay. Without a selection the frames go to the end, and replacing with no frames
  // changes nothing.
  const struct {
    PasteMode mode;
    FrameIndexes from, selected, pasted;
    std::vector<int32_t> places, delays;
    int32_t current;
  } cases[] = {{PasteMode::kBefore, {0, 2}, {1, 3}, {1, 2}, {0, 10, 12, 1, 2, 3}, {0, 10, 12, 1, 2, 3}, 1},
               {PasteMode::kAfter, {0, 1}, {1}, {2, 3}, {0, 1, 10, 11, 2, 3}, {0, 1, 10, 11, 2, 3}, 3},
               {PasteMode::kOver, {0, 1, 2}, {0, 2}, {0, 2, 3}, {10, 1, 11, 12, 3}, {0, 1, 2, 12, 3}, 3},
               {PasteMode::kReplace, {0, 1, 2}, {0, 1}, {0, 1, 2}, {10, 11, 12, 2, 3}, {10, 11, 12, 2, 3}, 0},
               {PasteMode::kReplace, {1}, {0, 1, 3}, {0}, {11, 2}, {11, 2}, 0},
               {PasteMode::kOver, {1}, {}, {4}, {0, 1, 2, 3, 11}, {0, 1, 2, 3, 11}, 4},
               {PasteMode::kReplace, {}, {0, 1, 2, 3}, {}, {0, 1, 2, 3}, {0, 1, 2, 3}, 3}};
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    image = before;
    EXPECT_EQ(PasteFrames({source, kCurrentFrameSet, c.from}, {image, kCurrentFrameSet, c.selected}, {.mode = c.mode}),
              c.pasted);
    EXPECT_EQ(Places(), c.places);
    EXPECT_EQ(Delays(), c.delays);
    EXPECT_EQ(animation.GetCurrentFrame(), c.current);
  }
}

TEST_F(AnimationTest, PastesLayersAlong) {
  CImage source(20, 10);
  CLayer& blue = source.AddLayer(MakeLayer({0, 0, 2, 2}, kBlue));
  LinkLayers(source.AddLayer(MakeLayer({0, 5, 2, 7}, kWhite)), blue);
  blue.SetFlags(kUnifyVisibility);
  GetAnimation(source).InsertNewFrame();
  blue.SetOrigin({4, 0});
  // The ref keeps the layers as they are now; the move to {9, 9} after it must not reach the
  // paste.
  const CImageFramesRef copied(source, kDocumentFrameSet, {0, 1}, true);
  blue.SetOrigin({9, 9});
  // The target has a link of its own, which must stay apart from that of the pasted layers.
  LinkLayers(top, bottom);

  const FrameSetID other = animation.DuplicateFrameSet();
  PasteFrames(copied, {image, other, {0}}, {.mode = PasteMode::kOver, .as_new_layers = true});
  ASSERT_EQ(image.GetLayerCount(), 4);
  EXPECT_TRUE(AreLinked(image.GetLayer(2), image.GetLayer(3)));
  EXPECT_FALSE(AreLinked(image.GetLayer(1), image.GetLayer(2)));
  EXPECT_EQ(FramePixel(0), kGreen);  // the set that is shown hasn't changed
  animation.SetCurrentFrameSet(other);
  // Pasting over frame 0 leaves the old layers visible there, so green shows beside the blue
  // square. Frame 1 is new and has only the pasted layers, with blue at 4.
  EXPECT_THAT((std::array{FramePixel(0), FramePixel(0, {5, 1}), FramePixel(1), FramePixel(1, {5, 1})}),
              ElementsAre(kBlue, kGreen, kNothing, kBlue));
}

}  // namespace
