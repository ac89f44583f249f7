#include "imaging/editing/image_editor.h"
#include "imaging/editing/image_merging.h"
#include "imaging/pixels/scaling/transform_handles.h"
#include "tests/imaging/editing/sample_styles.h"

using namespace Tamarind;

namespace {

constexpr Pixel kFaintRed{255, 0, 0, 128};

class FloatingPixels : public testing::Test {
 protected:
  FloatingPixels() {
    editor.SelectOnlyLayer(layer.GetLayerID());
    editor.FillSelectionRect({0, 0, 4, 4}, 255);
    image.GetComposite();
  }

  Pixel At(int32_t x) { return PixelAt(image.GetComposite(), {x, 1}); }

  CImage image = MakeEditedImage(40, 8);
  CLayer& layer = image.AddLayer(MakeLayer({0, 0, 8, 4}, kFaintRed));
  ImageEditor& editor = GetImageEditor(image);
};

TEST_F(FloatingPixels, ShowWhereTheyAreMovedAndLandThere) {
  layer.SetLayerEffects(SwitchedOn(MakeSampleEffects(), {EffectIndex::kOuterGlow}));
  editor.FloatSelection(true);
  EXPECT_EQ(editor.GetSelectionPixel({1, 1}), 128);
  for (const GPoint step : {GPoint{6, 0}, GPoint{20, 2}}) {
    image.GetComposite();
    editor.MoveFloating(step);
    EXPECT_TRUE(image.GetComposite() == RenderAnew(image));
  }
  const ImageTileArray floating = image.GetComposite();
  editor.DeselectAllLayers();
  EXPECT_FALSE(editor.HasFloatingPixels());
  EXPECT_TRUE(image.GetComposite() == floating);
  layer.SetLayerEffects({});
  EXPECT_EQ(At(1), kNothing);
  EXPECT_EQ(At(5), kFaintRed);
  EXPECT_EQ(PixelAt(image.GetComposite(), {27, 3}), kFaintRed);
}

TEST_F(FloatingPixels, AreInEachChannelOfTheirLayer) {
  editor.FloatSelection(false);
  editor.SetFloatingPixels(MakePixels({50, 50, 56, 52}, {0, 0, 255, 100}));
  editor.MoveFloating({5, 0});
  const GRect area{2, 0, 14, 4};
  const ImageTileArray expected = image.ReadLayerTiles(area, layer.GetLayerID());
  EXPECT_EQ(PixelAt(expected, {6, 1}), (Pixel{112, 0, 143, 178}));
  for (int channel = kAlphaChannel; channel < 3; ++channel)
    EXPECT_TRUE(ReadChannel(area, [&](ChannelBuffer& buffer) { image.ReadLayerChannel(buffer, layer, channel); }) ==
                expected.GetChannel(channel));
}

TEST_F(FloatingPixels, FollowTheirLayerWhenNothingElseIsLeftOfIt) {
  editor.SelectAll();
  editor.FloatSelection(true);
  editor.TransformFloating(ScalingTransform({0, 0, 8, 4}, {0, 0, 16, 4}), 0);
  EXPECT_EQ(editor.GetFloatingBounds(), (GRect{0, 0, 16, 4}));
  EXPECT_EQ(editor.GetFloatingContentBounds(true), (GRect{0, 0, 16, 4}));
  EXPECT_EQ(At(15), kFaintRed);
  layer.SetOpacity(128);
  EXPECT_EQ(At(15)[3], 64);
  editor.ClearFloating();
  EXPECT_EQ(At(15), kNothing);
}

TEST_F(FloatingPixels, LandOnceForEachDropAndOnceInAMerge) {
  editor.FloatSelection(true);
  editor.DropFloating(true);
  EXPECT_EQ(At(1)[3], 192);
  Flatten(image);
  EXPECT_FALSE(editor.HasFloatingPixels());
  EXPECT_EQ(At(1)[3], 192);
}

TEST_F(FloatingPixels, AreNeverLost) {
  editor.FloatSelection(true);
  editor.MoveFloating({-kMaxImageSide, 0});
  EXPECT_EQ(FailureOf([&] { editor.DropFloating(); }), "The result would make the image too big.");
  editor.MoveFloating({kMaxImageSide - 10, 0});
  editor.DropFloating();
  EXPECT_EQ(layer.GetContentBounds(), (GRect{-10, 0, 8, 4}));
}

TEST_F(FloatingPixels, CannotBeLiftedWhereThereAreNone) {
  EXPECT_TRUE(editor.SelectionHoldsLayerPixels());
  editor.OffsetSelection({20, 0});
  EXPECT_FALSE(editor.SelectionHoldsLayerPixels());
  EXPECT_EQ(FailureOf([&] { editor.FloatSelection(true); }), "The selected area is empty.");
  EXPECT_FALSE(editor.HasFloatingPixels());
}

TEST_F(FloatingPixels, CanBeAPieceOfTheMask) {
  layer.CreateLayerMask(0);
  layer.SetLayerMask(Channel({0, 0, 4, 4}, 255));
  layer.SetLayerMaskTarget(true);
  editor.FillSelectionRect({0, 0, 1, 4}, 0);
  editor.FillSelectionRect({3, 0, 4, 4}, 128);
  editor.FloatSelection(true, Color(0, 0, 0));
  editor.MoveFloating({3, 0});
  editor.TransformFloating(PixelFlip(editor.GetFloatingBounds(), true, false), 0);
  const auto get_alphas = [&] {
    std::vector<int> alphas;
    for (int32_t x = 0; x < 8; ++x) alphas.push_back(At(x)[3]);
    return alphas;
  };
  const std::vector<int> expected{128, 0, 0, 64, 64, 128, 128, 0};
  EXPECT_EQ(get_alphas(), expected);
  image.CommitExtensionEdits();
  EXPECT_FALSE(editor.HasFloatingPixels());
  EXPECT_EQ(get_alphas(), expected);
}

TEST_F(FloatingPixels, OfTheMaskAreReplacedInTheirPlace) {
  layer.CreateLayerMask(255);
  layer.SetLayerMaskTarget(true);
  editor.FloatSelection(false);
  editor.MoveFloating({2, 0});
  EXPECT_EQ(At(2), kFaintRed);
  editor.SetFloatingMask(Channel({50, 50, 52, 54}, 128));
  EXPECT_EQ(editor.GetFloatingBounds(), (GRect{2, 0, 4, 4}));
  EXPECT_EQ(std::tuple(At(1)[3], At(3)[3], At(4)[3]), std::tuple(128, 64, 128));
  editor.SetFloatingMask({});
  EXPECT_FALSE(editor.HasFloatingPixels());
  EXPECT_EQ(At(3), kFaintRed);
}

}  // namespace
