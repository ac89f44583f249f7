/*
 * Checks the frame list of an animation and the pixels it gives for its frames. Layers carry the
 * state of the shown frame: an edit goes to that frame alone unless a flag shares it, and
 * switching frames puts the stored state back into the layers. Pixels of a layer belong to no
 * frame, so changing them shows wherever the layer is visible. Most tests tell frames apart by
 * their delays or by the colour on top.
 */
#include "imaging/core/animation/animation.h"

#include <gmock/gmock.h>

#include "foundation/exceptions.h"
#include "imaging/core/register_core.h"
#include "imaging/editing/register_editing.h"
#include "tests/imaging/sample_layers.h"

using namespace Tamarind;
using testing::ElementsAre;

namespace {

class AnimationTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterImagingCore();
    RegisterEditing();
  }

  // The default point lies inside both layers, so it is green while `top` is visible and red when
  // it is hidden.
  Pixel FramePixel(int32_t frame, GPoint point = {1, 1}) { return PixelAt(animation.GetFramePixels(frame), point); }
  std::vector<int32_t> Delays() {
    std::vector<int32_t> delays;
    for (int32_t frame = 0; frame < animation.GetFrameCount(); ++frame)
      delays.push_back(animation.GetFrameDelay(frame));
    return delays;
  }

  // The order of these members matters: the references are bound to the image above them, and
  // `bottom` has to be added before `top` to lie under it.
  CImage image{20, 10};
  Animation& animation = GetAnimation(image);
  CLayer& bottom = image.AddLayer(MakeLayer(image.GetBounds(), kRed));
  CLayer& top = image.AddLayer(MakeLayer({0, 0, 10, 10}, kGreen));
};

TEST_F(AnimationTest, ShowsOneFrameAtATime) {
  animation.InsertNewFrame();
  EXPECT_EQ(animation.GetCurrentFrame(), 1);
  top.SetVisible(false);
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kRed);
  EXPECT_FALSE(top.IsVisible());  // asking for pixels shows no other frame
  // Going back to frame 0 makes `top` visible again, as that frame had stored it.
  animation.SetCurrentFrame(0);
  EXPECT_TRUE(top.IsVisible());
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kRed);

  static_cast<PixelLayer&>(bottom).SetPixels(MakePixels(image.GetBounds(), kBlue));
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kBlue);
  // An index past the end leaves frame 0 shown; it is not cut to the last frame, 1.
  animation.SetCurrentFrame(7);
  EXPECT_EQ(animation.GetCurrentFrame(), 0);
}

TEST_F(AnimationTest, InsertingKeepsTheFramesAsTheyWere) {
  animation.SetFrameDelay(0, 1);
  top.SetVisible(false);
  // The new frame takes index 0 and is shown, so the old one, now at 1, stays hidden and red when
  // `top` is turned on.
  animation.InsertNewFrame(0);  // before the current one
  animation.SetFrameDelay(0, 2);
  top.SetVisible(true);
  EXPECT_THAT(Delays(), ElementsAre(2, 1));
  EXPECT_EQ(FramePixel(0), kGreen);
  EXPECT_EQ(FramePixel(1), kRed);
}

TEST_F(AnimationTest, EditsItsFrameList) {
  // The delays 0 to 3 label the frames, so the lists below show where each one went.
  for (int32_t delay = 1; delay < 4; ++delay) {
    animation.InsertNewFrame();
    animation.SetFrameDelay(delay, delay);
  }
  animation.SetCurrentFrame(0);
  animation.MoveFrame(0, 2);
  EXPECT_THAT(Delays(), ElementsAre(1, 2, 0, 3));
  // The shown frame keeps being shown while it moves: from 0 to 2, and on to 3 when another is put
  // before it.
  EXPECT_EQ(animation.GetCurrentFrame(), 2);
  animation.MoveFrame(3, 0);
  EXPECT_EQ(animation.GetCurrentFrame(), 3);
  animation.DeleteFrame(3);
  EXPECT_THAT(Delays(), ElementsAre(3, 1, 2));
  // The shown frame was the last one, so after its deletion the new last frame takes over.
  EXPECT_EQ(animation.GetCurrentFrame(), 2);
  animation.DuplicateFrame(1);
  // The copy of frame 1 lands at the end here, not next to its original.
  EXPECT_THAT(Delays(), ElementsAre(3, 1, 2, 1));
  // Three calls bring four frames down to one; the other six do nothing, since the last frame
  // cannot be deleted.
  for (int i = 0; i < 9; ++i) animation.DeleteFrame(0);
  EXPECT_THAT(Delays(), ElementsAre(1));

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
  // With the position shared, the move made in frame 1 also uncovers red in frame 0.
  top.SetOrigin({10, 0});
  EXPECT_EQ(FramePixel(0), kRed);
  EXPECT_EQ(FramePixel(0, {11, 1}), kGreen);
}

TEST_F(AnimationTest, AsksTheRendererOncePerFrame) {
  // Puts the frame index into the first colour value, so a pixel tells which frame was rendered,
  // and counts the requests.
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
  // The second round is answered from the pixels kept from the first, which leaves three calls for
  // six requests.
  for (int32_t frame : {2, 0, 1, 2, 0, 1}) EXPECT_EQ(FramePixel(frame), (Pixel{frame, 0, 0, 255}));
  EXPECT_EQ(renderer->calls, 3);
  EXPECT_EQ(animation.GetLoopCount(), 3);
  animation.SetCurrentFrame(2);
  EXPECT_EQ(PixelAt(image.GetComposite(), {0, 0}), (Pixel{2, 0, 0, 255}));
  EXPECT_EQ(renderer->calls, 3);
}

TEST_F(AnimationTest, CombinesTwoStates) {
  const FrameSetID hidden_top = animation.DuplicateFrameSet(), hidden_bottom = animation.DuplicateFrameSet();
  animation.SetCurrentFrameSet(hidden_top);
  top.SetVisible(false);
  animation.SetCurrentFrameSet(hidden_bottom);
  bottom.SetVisible(false);
  // A layer hidden in either set is hidden in the combined one; taking over just one of the sets
  // would leave a layer visible.
  animation.SetCurrentFrameSet(animation.SynthesizeFrameSet(hidden_top, hidden_bottom));
  EXPECT_FALSE(top.IsVisible());
  EXPECT_FALSE(bottom.IsVisible());
}

}  // namespace
