/*
 * Moves a stroked shape between BeginLayerTracking and EndLayerTracking and compares what the
 * image then shows with a fresh redraw. The fixture lays the shape over a wider translucent layer.
 * The tests then read the composite after a move, once with the shape lifted above the stack and
 * once with it as a ghost over the unmoved picture.
 */
#include "imaging/editing/moving/tracker_compositor.h"

#include "imaging/editing/image_editor.h"
#include "tests/imaging/editing/sample_styles.h"

using namespace Tamarind;

namespace {

class Tracker : public testing::Test {
 protected:
  Tracker() {
    image.AddLayer(MakeLayer({0, 0, 250, 200}, {200, 180, 160, 220}));
    moving[0] = &image.AddLayer(MakeShape({-40, 20}));
    moving[0]->SetLayerEffects(SwitchedOn(MakeSampleEffects(), {EffectIndex::kStroke}));
    // Taken before any tracking, with the shape still at its first place. The lower layer ends at
    // 250, so the columns beyond it stay empty there.
    start = image.GetComposite();
  }

  CImage image = MakeEditedImage(300, 200);
  ImageEditor& editor = GetImageEditor(image);
  std::array<CLayer*, 1> moving{};
  ImageTileArray start{image.GetColorSpace()};
};

TEST_F(Tracker, ShowsWhatThePlainCompositeShows) {
  editor.BeginLayerTracking(moving, TrackingMode::kLifted);
  for (const GPoint step : {GPoint{0, 0}, {30, 5}, {200, 100}, {-170, -140}}) {
    editor.MoveTrackedLayers(moving, step);
    const ImageTileArray shown = image.GetComposite(), plain = RenderAnew(image);
    // While tracking lasts, 2 levels of difference are allowed; once it has ended, the match must
    // be exact.
    EXPECT_LE(LargestDifference(shown, plain), 2);
    for (int channel = kAlphaChannel; channel < 3; ++channel)
      EXPECT_TRUE(ReadChannel(image.GetBounds(), [&](ChannelBuffer& buffer) {
                    image.CompositeChannel(buffer, channel);
                  }) == shown.GetChannel(channel));
    StScratchImageTile half({0, 0, 150, 100}, image.GetColorSpace(), true),
        expected({0, 0, 150, 100}, image.GetColorSpace(), true);
    image.CompositeScaledTile(half, 0.5);
    CImage(image).CompositeScaledTile(expected, 0.5);  // a copy has no tracker
    EXPECT_LE(LargestDifference(ImageTileArray(half), ImageTileArray(expected)), 2);
  }
  editor.EndLayerTracking(moving);
  EXPECT_TRUE(image.GetComposite() == RenderAnew(image));
}

TEST_F(Tracker, LiftsTheLayersOverAllOthersUnlessAMaskStaysBehind) {
  const LayerID cover = image.AddLayer(MakeLayer(image.GetBounds(), kRed)).GetLayerID();
  editor.BeginLayerTracking(moving, TrackingMode::kLifted);
  // The red cover is above the shape in the stack, yet the lifted shape shows.
  EXPECT_EQ(PixelAt(image.GetComposite(), {20, 30}), (Pixel{90, 140, 200, 255}));
  image.DeleteLayerByID(cover);  // the tracker must bear that
  editor.MoveTrackedLayers(moving, {100, 0});
  image.GetComposite();

  image.AddLayer(MakeLayer(image.GetBounds(), kRed));
  moving[0]->CreateLayerMask(255);
  // An unlinked mask stays in place while its layer moves, so the layer is not lifted and red
  // stays on top.
  moving[0]->SetLayerMaskLinked(false);
  editor.BeginLayerTracking(moving, TrackingMode::kLifted);
  EXPECT_EQ(PixelAt(image.GetComposite(), {120, 30}), kRed);
}

TEST_F(Tracker, MovesAGhostOverThePictureAsItWas) {
  editor.BeginLayerTracking(moving, TrackingMode::kGhost, 128);
  editor.MoveTrackedLayers(moving, {250, 0});
  EXPECT_TRUE(image.GetComposite().Equals(start, {0, 0, 200, 200}));
  // Column 270 lies beyond the lower layer, so the ghost is over nothing and its strength of 128
  // shows unmixed as alpha.
  EXPECT_EQ(PixelAt(image.GetComposite(), {270, 30}), (Pixel{90, 140, 200, 128}));
  image = CImage(image);  // ends it
  EXPECT_TRUE(image.GetComposite() == RenderAnew(image));
}

}  // namespace
