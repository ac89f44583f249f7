/*
 * Checks the rectangles a layer reports for its pixels, masks and effects, alone and combined. The
 * fixture supplies a layer with three nested rectangles on a 100 by 80 canvas, so each result
 * shows which of them was used. The tests then add masks, paths, a shadow or changed settings.
 * Some also compare a rectangle foreseen for new settings, or a path moved there and back, with
 * the real outcome.
 */
#include <gtest/gtest.h>

#include "imaging/core/register_core.h"
#include "imaging/core/styles/effects.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/sample_layers.h"
#include "tests/imaging/sample_paths.h"

using namespace Tamarind;

namespace {

// A layer whose rectangle, content and tight content lie one inside the other.
class LayerBoundsTest : public testing::Test {
 protected:
  // The registration runs once, before the first test of the suite builds its layer.
  static void SetUpTestSuite() { RegisterImagingCore(); }

  static std::unique_ptr<CLayer> MakeFramedLayer() {
    ImageTileArray pixels = MakePixels(kWhole, kNothing);
    // The value 100 counts as content but not as tight content, while 255 counts as both. The mask
    // values 100 and 200 used below fall on the same two sides.
    pixels.FillRect(kFaint, 0, 100);
    pixels.FillRect(kTight, 0, 255);
    return std::make_unique<PixelLayer>(pixels);
  }

  static constexpr GRect kWhole{5, 5, 95, 75}, kFaint{10, 10, 90, 70}, kTight{20, 20, 80, 60};

  // The image must be declared before the layer, because the layer's initializer adds to it.
  CImage image{100, 80};
  CLayer& layer = image.AddLayer(MakeFramedLayer());
};

TEST_F(LayerBoundsTest, FollowOptionsAndMode) {
  layer.CreateLayerMask(0);
  Channel mask({0, 0, 100, 80});
  mask.FillRect({0, 0, 50, 40}, 200);
  mask.FillRect({91, 0, 100, 80}, 100);  // beside the content
  layer.SetLayerMask(mask);
  layer.SetVectorMask(MakeRectPath({30, 0, 100, 30}));
  using enum BoundsMode;
  // Layer and mask are combined before the content is measured: the faint rectangle meets only the
  // mask's first patch, giving {10, 10, 50, 40}. Intersecting it with the bounds of both patches
  // would give the whole faint rectangle instead. The ordinary bounds of the path are a pixel
  // wider on each side than the exact ones. With everything asked for, {20, 20, 80, 60}, {0, 0,
  // 50, 40} and {30, 0, 100, 30} leave {30, 20, 50, 30}.
  const struct {
    uint32_t options;
    BoundsMode mode;
    GRect expected;
  } kCases[] = {
      {0, kFull, {-30000, -30000, 30000, 30000}},
      {kBoundsOfLayer, kFull, kWhole},
      {kBoundsOfLayer, kContent, kFaint},
      {kBoundsOfLayer, kTightContent, kTight},
      {kBoundsInLayerMask, kContent, {0, 0, 100, 80}},
      {kBoundsInLayerMask, kTightContent, {0, 0, 50, 40}},
      {kBoundsOfLayer | kBoundsInLayerMask, kFull, kWhole},
      {kBoundsOfLayer | kBoundsInLayerMask, kContent, {10, 10, 50, 40}},
      {kBoundsInVectorMask, kFull, {29, -1, 101, 31}},
      {kBoundsInExactVectorMask, kFull, {30, 0, 100, 30}},
      {kBoundsWithEffects, kTightContent, kTight},
      {kBoundsOfEverything, kTightContent, {30, 20, 50, 30}},
  };
  for (const auto& row : kCases)
    EXPECT_EQ(layer.GetBoundsWithOptions(row.options, row.mode), row.expected) << &row - kCases;
  EXPECT_EQ(layer.GetMaskNonDefaultBounds(), image.GetBounds());
}

TEST_F(LayerBoundsTest, ForOtherSettingsAreThoseThatTheLayerThenHas) {
  layer.CreateLayerMask(0);
  layer.SetLayerMask(Channel({0, 0, 40, 40}, 255));
  layer.SetVectorMask(MakeRectPath({0, 0, 100, 30}));
  CLayerSettings settings = layer.GetSettings();
  settings.SetOrigin({15, 1});
  settings.SetLayerMaskOffset({3, 0});
  settings.SetVectorMaskOffset(layer.GetVectorMaskOffset() + GPoint{0, 2});
  // The content moves to {25, 11, 105, 71}, the mask to {3, 0, 43, 40} and the path to {0, 2, 100,
  // 32}; their intersection is {25, 11, 43, 32}. The layer itself is still unmoved here, so the
  // answer must come from the given settings.
  const GRect foreseen = layer.GetBoundsForSettings(settings, 0, kBoundsOfEverything, BoundsMode::kContent);
  EXPECT_EQ(foreseen, (GRect{25, 11, 43, 32}));
  layer.SetSettings(settings);
  EXPECT_EQ(layer.GetBoundsWithOptions(kBoundsOfEverything, BoundsMode::kContent), foreseen);
}

TEST_F(LayerBoundsTest, ComeFromTheFirstThingThatShapesTheLayer) {
  layer.CreateLayerMask(0);
  layer.SetLayerMask(Channel({1, 2, 3, 4}, 255));
  layer.SetVectorMask(MakeRectPath({5, 6, 7, 8}));
  // Each change below takes away the current source of the bounds. The order is the layer's
  // transparency, its linked path, its layer mask and finally the canvas.
  EXPECT_EQ(layer.ComputeBounds(false, true), kTight);
  CLayerSettings settings = layer.GetSettings();
  settings.SetTransparencyShapesLayer(false);
  settings.SetVectorMaskAsGlobalMask(true);
  layer.SetSettings(settings);
  EXPECT_EQ(layer.ComputeBounds(false, true), (GRect{5, 6, 7, 8}));
  layer.SetVectorMaskLinked(false);
  EXPECT_EQ(layer.ComputeBounds(false, true), (GRect{1, 2, 3, 4}));
  layer.DeleteLayerMask();
  EXPECT_EQ(layer.ComputeBounds(false, true), image.GetBounds());
}

TEST_F(LayerBoundsTest, WithoutTransparencyTheyAreTheCanvasAsFarAsTheMasksAllow) {
  CLayerSettings settings = layer.GetSettings();
  settings.SetTransparencyShapesLayer(false);
  layer.SetSettings(settings);
  // The mask hides the top 30 rows and shows what lies outside its rectangle. The inverted path
  // doesn't narrow the bounds, so 30 to 80 remains of the canvas height.
  layer.SetLayerMask(Channel({0, 0, 100, 30}, 0));
  layer.InitVectorMask(MakeRectPath({30, 30, 40, 40}), true);
  EXPECT_EQ(layer.GetMaskedBounds(), (GRect{0, 30, 100, 80}));
  EXPECT_EQ(layer.GetBoundsWithEffects(), (GRect{0, 30, 100, 80}));
}

TEST_F(LayerBoundsTest, EffectsGrowOutOfAMaskUnlessItIsGlobal) {
  constexpr GRect kMask{30, 30, 40, 40};
  CLayerFX effects;
  effects.Edit<DropShadowFX>().SetEnabled(true);
  layer.SetLayerEffects(effects);
  layer.CreateLayerMask(0);
  layer.SetLayerMask(Channel(kMask, 255));
  // The shadow is cast by the masked shape, so its bounds start from the mask and not from the
  // layer's content. The assertion below makes sure that there is a shadow to notice.
  const GRect shadowed = effects.GetOuterBounds(kMask, image.GetGlobalAngle());
  ASSERT_NE(shadowed, kMask);
  EXPECT_EQ(layer.GetBoundsWithEffects(), shadowed);
  EXPECT_EQ(layer.GetReach(), shadowed);
  EXPECT_EQ(layer.GetEffectsBounds(kMask), shadowed.Union(kMask));

  image.SetLayerEffectsVisible(false);
  EXPECT_EQ(layer.GetReach(), kMask);
  image.SetLayerEffectsVisible(true);

  CLayerSettings settings = layer.GetSettings();
  settings.SetLayerMaskAsGlobalMask(true);
  layer.SetSettings(settings);
  // The content ends at 90, so only the shadow can reach this strip. A global mask cuts the
  // effects too, which makes the strip itself the result.
  constexpr GRect kBesideTheLayer{90, 30, 92, 40};
  layer.SetLayerMask(Channel(kBesideTheLayer, 255));
  EXPECT_EQ(layer.GetBoundsWithEffects(), kBesideTheLayer);
}

TEST_F(LayerBoundsTest, AnInvertedPathHidesItsInsideAndLimitsNothing) {
  layer.InitVectorMask(MakeRectPath({30, 30, 40, 40}), true);
  EXPECT_EQ(layer.GetMaskedBounds(), kFaint);
  // The second rectangle doesn't touch the path. Its coverage must stay at 128, just as outside
  // the path in the first.
  for (const GRect& rect : {GRect{0, 0, 50, 50}, GRect{0, 0, 5, 5}}) {
    StScratchChannelBuffer coverage(rect);
    coverage.SetConstant(128);
    layer.ApplyVectorMask(coverage);
    // The buffer was set as a constant, so it is materialized before single values are read.
    coverage.Materialize();
    EXPECT_EQ(*coverage.GetAddress({1, 1}), 128);
    if (!rect.Contains(GPoint{35, 35})) continue;
    EXPECT_EQ(*coverage.GetAddress({35, 35}), 0);
  }
}

TEST_F(LayerBoundsTest, APathMovedAwayAndBackIsTheSame) {
  // The offset rounds halves away from zero: left 2.5 gives 3 and top -2.5 gives -3.
  const VDPathRef path = MakeFractionalRectPath({.top = -2.5, .left = 2.5, .bottom = 9, .right = 9});
  layer.SetVectorMask(path);
  EXPECT_EQ(layer.GetVectorMaskOffset(), (GPoint{3, -3}));
  layer.SetVectorMaskOffset({-3, 3});
  // The path moved by -6 across and 6 down, so its left and top edges are at -3.5 and 3.5; the
  // bounds round them down to -4 and 3.
  EXPECT_EQ(layer.GetVectorMaskBounds(true), (GRect{-4, 3, 3, 15}));
  layer.SetVectorMaskOffset({3, -3});
  EXPECT_TRUE(*layer.GetVectorMask() == *path);
}

}  // namespace
