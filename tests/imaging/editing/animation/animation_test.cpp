#include "foundation/exceptions.h"
#include "imaging/editing/image_geometry.h"
#include "tests/imaging/editing/animation/animation_fixture.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;
using testing::ElementsAre;

namespace {

TEST_F(AnimationTest, ShowsOneFrameAtATime) {
  animation.InsertNewFrame();
  EXPECT_EQ(animation.GetCurrentFrame(), 1);
  top.SetVisible(false);
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kRed);
  EXPECT_FALSE(top.IsVisible());  // asking for pixels shows no other frame
  animation.SetCurrentFrame(0);
  EXPECT_TRUE(top.IsVisible());
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kRed);

  static_cast<PixelLayer&>(bottom).SetPixels(MakePixels(image.GetBounds(), kBlue));
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kBlue);
  animation.SetCurrentFrame(7);
  EXPECT_EQ(animation.GetCurrentFrame(), 0);
}

TEST_F(AnimationTest, InsertingKeepsTheFramesAsTheyWere) {
  animation.SetFrameDelay(0, 1);
  top.SetVisible(false);
  animation.InsertNewFrame(0);  // before the current one
  animation.SetFrameDelay(0, 2);
  top.SetVisible(true);
  EXPECT_THAT(Delays(), ElementsAre(2, 1));
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kRed);
}

TEST_F(AnimationTest, EditsItsFrameList) {
  for (int32_t delay = 1; delay < 4; ++delay) {
    animation.InsertNewFrame();
    animation.SetFrameDelay(delay, delay);
  }
  animation.SetCurrentFrame(0);
  animation.MoveFrame(0, 2);
  EXPECT_THAT(Delays(), ElementsAre(1, 2, 0, 3));
  EXPECT_EQ(animation.GetCurrentFrame(), 2);
  animation.MoveFrame(3, 0);
  EXPECT_EQ(animation.GetCurrentFrame(), 3);
  animation.DeleteFrame(3);
  EXPECT_THAT(Delays(), ElementsAre(3, 1, 2));
  EXPECT_EQ(animation.GetCurrentFrame(), 2);
  animation.DuplicateFrame(1);
  EXPECT_THAT(Delays(), ElementsAre(3, 1, 2, 1));
  animation.InsertFrame(animation.GetFrame(0));  // which stays one of its own
  animation.DeleteFrame(0);
  EXPECT_THAT(Delays(), ElementsAre(1, 2, 1, 3));
  for (int i = 0; i < 9; ++i) animation.DeleteFrame(0);
  EXPECT_THAT(Delays(), ElementsAre(3));

  const FrameSetID copy = animation.DuplicateFrameSet();
  animation.SetCurrentFrameSet(copy);
  animation.DeleteFrameSet(copy);
  EXPECT_EQ(animation.GetCurrentFrameSet(), kDocumentFrameSet);
  EXPECT_THROW(animation.GetFrameCount(copy), NanoTrellis::OperationFailedException);
}

TEST_F(AnimationTest, FramesFollowTheLayers) {
  animation.InsertNewFrame();
  CLayer& added = image.AddLayer(MakeLayer(image.GetBounds(), kBlue), CImage::kOnTop, {.show_in_other_frames = false});
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kBlue);
  image.RemoveLayer(added);
  EXPECT_EQ(FramePixel(1), kGreen);

  top.SetFlags(kUnifyPosition);
  top.SetOrigin({10, 0});
  EXPECT_EQ(FramePixel(0), kRed);
  EXPECT_EQ(FramePixel(0, {11, 1}), kGreen);
}

TEST_F(AnimationTest, AsksTheRendererOncePerFrame) {
  struct Renderer : FrameRenderer {
    ImageTileArray RenderFrame(int32_t frame, FrameSetID set, LProgressScope*) override {
      EXPECT_EQ(set, kDocumentFrameSet);
      ++calls;
      return MakePixels({0, 0, 20, 10}, {frame, 0, 0, 255});
    }
    int calls = 0;
  };
  const auto renderer = std::make_shared<Renderer>();
  CFrameSet frames{.loop_count = 3};
  Animation::Frames records;
  for (int32_t index = 0; index < 3; ++index) {
    CFrameInfo& frame = records[FrameID(index)];
    frame.SetID(FrameID(index));
    frame.SetLayerSettings(bottom.GetLayerID(), bottom.GetSettings());
    frames.frames.push_back(frame.GetID());
  }
  animation.SetFrameMaps(records, {{kDocumentFrameSet, frames}}, {{kDocumentFrameSet, 1}}, kDocumentFrameSet);
  animation.SetFrameRenderer(renderer);
  for (int32_t frame : {2, 0, 1, 2, 0, 1}) EXPECT_EQ(FramePixel(frame), (Pixel{frame, 0, 0, 255}));
  EXPECT_EQ(renderer->calls, 3);
  EXPECT_EQ(animation.GetLoopCount(), 3);
  animation.SetCurrentFrame(2);
  TossAll();
  EXPECT_EQ(PixelAt(image.GetComposite(), {0, 0}), (Pixel{2, 0, 0, 255}));
  EXPECT_EQ(renderer->calls, 3);
}

TEST_F(AnimationTest, CombinesTwoStates) {
  const FrameSetID hidden_top = animation.DuplicateFrameSet(), hidden_bottom = animation.DuplicateFrameSet();
  animation.SetCurrentFrameSet(hidden_top);
  top.SetVisible(false);
  animation.SetCurrentFrameSet(hidden_bottom);
  bottom.SetVisible(false);
  animation.SetCurrentFrameSet(animation.SynthesizeFrameSet(hidden_top, hidden_bottom));
  EXPECT_FALSE(top.IsVisible());
  EXPECT_FALSE(bottom.IsVisible());
}

TEST_F(AnimationTest, OtherSetsComeWithoutBeingShown) {
  const FrameSetID empty = animation.DuplicateFrameSet(FrameSetID(77));
  EXPECT_EQ(animation.GetFrameCount(empty), 0);
  animation.InsertNewFrame(-1, empty, 5);
  EXPECT_EQ(animation.GetCurrentFrameSet(), kDocumentFrameSet);

  AddFrames(2);
  top.SetVisible(false);
  animation.ResetFrames();
  EXPECT_EQ(animation.GetFrameCount(), 1);
  EXPECT_EQ(animation.GetFrameDelay(0, empty), 0);
  EXPECT_FALSE(animation.IsLayerVisibleInFrame(top_id, 0, empty));
}

TEST_F(AnimationTest, ABackgroundLooksAlikeInAllFrames) {
  image.SetHasBackground(true);
  top.SetVisible(false);
  animation.InsertNewFrame();
  EXPECT_EQ(FramePixel(0), kRed);
  bottom.SetOpacity(100);
  bottom.SetLayerEffects(MakeShadow());
  bottom.SetLayerMaskLinked(false);
  CImage released(image);
  released.SetHasBackground(false);
  GetAnimation(released).SetCurrentFrame(0);
  EXPECT_EQ(released.GetLayer(0).GetOpacity(), 100);
  for (const int32_t frame : {0, 1}) {
    EXPECT_EQ(FramePixel(0), FramePixel(1));
    animation.SetCurrentFrame(frame);
    EXPECT_TRUE(image.HasBackground());
    EXPECT_EQ(bottom.GetOpacity(), 100);
  }
}

TEST_F(AnimationTest, LightBelongsToTheFrame) {
  top.SetLayerEffects(MakeShadow());
  image.SetGlobalAngle(180);  // the shadow falls to the right
  animation.InsertNewFrame();
  image.SetGlobalAngle(0);
  image.SetGlobalAltitude(70);
  EXPECT_NE(FramePixel(0, {12, 5}), kRed);
  EXPECT_EQ(FramePixel(1, {12, 5}), kRed);
  animation.SetCurrentFrame(0);
  EXPECT_EQ(image.GetGlobalAngle(), 180);
  EXPECT_EQ(animation.GetFrameGlobalAngle(1), 0);
  EXPECT_EQ(animation.GetFrameGlobalAltitude(1), 70);
  EXPECT_TRUE(animation.IsFrameCacheComplete(0) && animation.IsFrameCacheComplete(1));
}

TEST_F(AnimationTest, ReleasedFramesComeBackAsThumbnails) {
  animation.InsertNewFrame();
  top.SetVisible(false);
  StScratchImageTile tile({0, 0, 2, 1}, image.GetColorSpace(), true);
  for (int round = 0; round < 2; ++round) {
    animation.GetFrameThumbnail(-3, tile);
    EXPECT_EQ(PixelAt(ImageTileArray(tile), {0, 0}), kGreen);
    EXPECT_EQ(PixelAt(ImageTileArray(tile), {1, 0}), kRed);
    EXPECT_TRUE(animation.IsFrameCacheComplete(0));
    animation.HoldFrameCaches();
    animation.ReleaseFrameCaches();
    EXPECT_FALSE(animation.IsFrameCacheComplete(0));
  }
  GetThumbnail(image, tile, image.GetBounds());
  EXPECT_EQ(PixelAt(ImageTileArray(tile), {0, 0}), kRed);
  animation.GetFrameThumbnail(0, tile, nullptr, FrameSetID(77));
  EXPECT_EQ(PixelAt(ImageTileArray(tile), {0, 0}), kNothing);
}

TEST_F(AnimationTest, LackOfMemoryCostsTheComposites) {
  animation.InsertNewFrame();
  top.SetVisible(false);
  for (int round = 0; round < 2; ++round) {
    EXPECT_EQ(FramePixel(0), kGreen);
    EXPECT_EQ(FramePixel(1), kRed);
    EXPECT_TRUE(animation.IsFrameCacheComplete(0) && animation.IsFrameCacheComplete(1));
    TossAll();
    EXPECT_FALSE(animation.IsFrameCacheComplete(0) || animation.IsFrameCacheComplete(1));
  }
}

TEST_F(AnimationTest, UnifyingShowsInFramesThatWereDrawnBefore) {
  animation.InsertNewFrame();
  top.SetVisible(false);
  for (const bool unified : {false, true, false}) {
    top.SetFlagBits(kUnifyVisibility, unified);
    EXPECT_EQ(FramePixel(0), unified ? kRed : kGreen);
  }
}

TEST_F(AnimationTest, AFramePastTheEndIsTheLastOne) {
  animation.InsertNewFrame();
  top.SetVisible(false);
  animation.SetCurrentFrame(0);
  EXPECT_EQ(FramePixel(5), kRed);
  EXPECT_EQ(FramePixel(1), kRed);
}

TEST_F(AnimationTest, NewMasksStayInPlaceInOtherFrames) {
  top.SetLayerMaskOffset({7, 7});
  animation.InsertNewFrame();
  top.SetLayerMaskOffset({0, 0});
  image.AddLayerMask(top_id, 0);
  image.SetLayerMask(top_id, Channel({2, 2, 6, 6}, 255));
  top.SetVectorMask(MakeRectPath({4, 4, 8, 8}));
  for (int32_t frame : {0, 1}) {
    animation.SetCurrentFrame(frame);
    EXPECT_EQ(top.GetLayerMaskBounds().Intersection(top.GetVectorMaskBounds(true)), (GRect{4, 4, 6, 6}));
  }
}

TEST_F(AnimationTest, ANewMaskIsNoneThatWasMovedAwayOrSwitchedOff) {
  const auto add_masks = [&] {
    top.CreateLayerMask(0);
    top.SetLayerMask(Channel({2, 2, 6, 6}, 255));
    top.SetVectorMask(MakeRectPath({4, 4, 8, 8}));
  };
  const auto delete_masks = [&] {
    top.DeleteLayerMask();
    top.DeleteVectorMask();
  };
  for (const bool shares_position : {false, true}) {
    top.SetFlagBits(kUnifyPosition, shares_position);
    add_masks();
    top.SetLayerMaskOffset({7, 7});
    top.SetLayerMaskEnabled(false);
    top.SetVectorMaskOffset({9, 1});
    top.SetVectorMaskEnabled(false);
    animation.InsertNewFrame();
    delete_masks();
    add_masks();
    for (const int32_t frame : {0, 1}) {
      EXPECT_EQ(FramePixel(frame, {5, 5}), kGreen);
      EXPECT_EQ(FramePixel(frame, {3, 3}), kRed);
      EXPECT_EQ(FramePixel(frame, {7, 7}), kRed);
    }
    delete_masks();
  }
}

TEST_F(AnimationTest, ANewPathStaysInPlaceWhenFramesShareItNoLonger) {
  animation.InsertNewFrame();
  top.SetFlagBits(kUnifyPosition, true);
  for (const GRect& path : {GRect{1, 1, 3, 3}, GRect{4, 4, 8, 8}}) top.SetVectorMask(MakeRectPath(path));
  top.SetFlagBits(kUnifyPosition, false);
  EXPECT_EQ(FramePixel(0, {7, 7}), kGreen);
  EXPECT_EQ(FramePixel(0, {3, 3}), kRed);
}

TEST_F(AnimationTest, ANewMaskIsNoneThatWentWithAReplacedLayer) {
  top.CreateLayerMask(0);
  top.SetLayerMaskOffset({7, 7});
  top.SetLayerMaskEnabled(false);
  animation.InsertNewFrame();
  CLayer& added = image.ReplaceLayer(top_id, MakeLayer(image.GetBounds(), kGreen), false);
  added.SetLayerMaskDefaultColor(0);
  added.SetLayerMask(Channel({2, 2, 6, 6}, 255));
  for (const int32_t frame : {0, 1}) {
    EXPECT_EQ(FramePixel(frame, {3, 3}), kGreen);
    EXPECT_EQ(FramePixel(frame, {8, 8}), kRed);
  }
}

TEST_F(AnimationTest, PathsOfOtherFramesAreScaledWithTheImage) {
  top.SetVectorMask(MakeRectPath({2, 2, 4, 4}));
  const CompID comp = animation.NewComp();
  animation.InsertNewFrame();
  top.SetVectorMaskOffset({5, 3});
  ResizeImage(image, 40, 20, ResampleMethod::kNearest);
  EXPECT_EQ(InFrame(0).VectorMaskOffset(), (GPoint{4, 4}));
  EXPECT_EQ(InFrame(1).VectorMaskOffset(), (GPoint{10, 6}));
  EXPECT_EQ(animation.GetLayerSettingsInComp(top_id, comp).VectorMaskOffset(), (GPoint{4, 4}));
}

TEST_F(AnimationTest, TellsOfItsChanges) {
  AddFrames(1);
  Messages heard(image);
  animation.SetFrameDisposal(0, FrameDisposal::kAutomatic);  // as it is
  animation.SetFrameDisposal(0, FrameDisposal::kLeave);
  animation.TweenFrames(0, 1, {.new_frames = 1});
  animation.CopyLayerSettingsFromFrameToComp(top_id, {0}, animation.NewComp(), kAllSettings);
  animation.PropagateLayer(top_id, kAllSettings);
  EXPECT_THAT(heard.messages, ElementsAre(kImageChangedMessage, kFrameDisposalChangedMessage, kFramesTweenedMessage,
                                          kFrameListChangedMessage, kCompChangedMessage, kFrameLayersChangedMessage));
}

TEST(FrameEditScope, InnerScopesLeaveNothingBehind) {
  const FrameIndexes selection{1};
  {
    const StFrameEditScope selected(selection);
    {
      const StFrameEditScope all, applying(StFrameEditScope::kApplyingFrame), again(selection);
      EXPECT_TRUE(StFrameEditScope::IsEditingAllFrames() && StFrameEditScope::IsApplyingFrame());
      EXPECT_EQ(StFrameEditScope::GetSelection(), nullptr);
    }
    EXPECT_FALSE(StFrameEditScope::IsApplyingFrame());
    EXPECT_EQ(StFrameEditScope::GetSelection(), &selection);
  }
  EXPECT_FALSE(StFrameEditScope::IsActive());
}

// Else every thread that asks for them would make and store them anew.
TEST_F(AnimationTest, KeepsThePixelsOfALoneLayer) {
  image.RemoveLayer(bottom);
  AddFrames(1);
  FramePixel(0);
  EXPECT_TRUE(animation.IsFrameCacheComplete(0));
}

}  // namespace
