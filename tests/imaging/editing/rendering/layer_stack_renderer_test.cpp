/*
 * Checks the pixels that a stack of layers gives, first on a tiny canvas with values worked out by
 * hand, then on a large random stack. The fixture's Left and Right read one pixel inside and one
 * outside the left half, so a single stack shows a layer's effect next to its absence.
 * ComputedLayer stands in for layers that work out their pixels. The later tests compare ways of
 * asking for the same picture: by channel, by part, merged, or from what the image keeps.
 */
#include "imaging/editing/rendering/layer_stack_renderer.h"

#include <gtest/gtest.h>

#include <random>

#include "imaging/core/image/layer_structure.h"
#include "imaging/editing/rendering/merge_layers.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "imaging/suites/blend/blend_suite.h"
#include "imaging/suites/memory/memory_suite.h"
#include "tests/imaging/editing/sample_stacks.h"

using namespace Tamarind;

namespace {

constexpr GRect kAll{0, 0, 8, 4};
// Columns 0 to 3, so it covers the pixel that Left reads at column 1 but not the one that Right
// reads at column 6.
constexpr GRect kLeftHalf{0, 0, 4, 4};

// A layer that inverts what lies beneath it, or fills the whole plane with blue at half opacity.
class ComputedLayer : public CLayer {
 public:
  explicit ComputedLayer(LayerType type) : CLayer(type, RGBColorSpace::Instance(), {}, kNoLayer), type_(type) {}

  std::unique_ptr<CLayer> Clone() const override { return std::make_unique<ComputedLayer>(*this); }
  LayerType GetLayerType() const override { return type_; }
  GRect GetBounds() const override { return GetImageRect(); }
  GRect GetContentBounds() const override { return GetImageRect(); }
  // Separates the two kinds: a fill delivers pixels through GetTile, an adjustment changes those
  // beneath it in ApplyToTile.
  bool HasPixels() const override { return type_ == LayerType::kFill; }
  void GetTile(ImageTile& tile) const override {
    // The fill has to come before the blue channel, which it would otherwise reset to 0.
    tile.Fill(0, 128);
    tile.FillChannel(255, 2);
  }
  // Fails the test if called: single channels of such layers must be obtained another way.
  void GetChannelBuffer(ChannelBuffer&, int) const override { ADD_FAILURE(); }
  void ApplyToTile(const ImageTile& source, ImageTile& destination) const override {
    // Leaves out alpha, so the adjustment says nothing about transparency and the caller has to
    // keep it.
    for (int channel = 0; channel < 3; ++channel)
      MemorySuite::InvertRect(source.GetPlane(channel), destination.GetPlane(channel), source.GetHeight(),
                              source.GetWidth(), source.GetRowBytes(), destination.GetRowBytes());
  }

 private:
  LayerType type_;
};

class LayerStackRendererTest : public testing::Test {
 protected:
  CLayer& Add(const GRect& bounds, const Pixel& pixel) { return image.AddLayer(MakeLayer(bounds, pixel)); }
  CLayer& Add(LayerType type) { return image.AddLayer(std::make_unique<ComputedLayer>(type)); }
  CLayer& StartGroup() { return ::StartGroup(image); }
  CLayer& EndGroup() { return ::EndGroup(image); }
  // Asks the image for its composite anew at each call, so a change made since the last call must
  // have been noticed.
  Pixel Left() { return PixelAt(image.GetComposite(), {1, 1}); }
  Pixel Right() { return PixelAt(image.GetComposite(), {6, 1}); }

  CImage image = MakeEditedImage(8, 4);
};

TEST_F(LayerStackRendererTest, DrawsWithOpacityAndMode) {
  Add(kAll, kWhite);
  Add(kLeftHalf, kBlue).SetOpacity(128);
  EXPECT_EQ(Left(), (Pixel{127, 127, 255, 255}));
  EXPECT_EQ(Right(), kWhite);

  CLayer& top = Add(kAll, {255, 128, 0, 255});
  top.SetBlendMode(BlendMode::kMultiply);
  // The pale blue beneath is (127, 127, 255). Multiplied by (255, 128, 0), green becomes 127 * 128
  // / 255, rounded to 64, and blue 0.
  EXPECT_EQ(Left(), (Pixel{127, 64, 0, 255}));
  EXPECT_EQ(Right(), (Pixel{255, 128, 0, 255}));
  top.SetVisible(false);
  EXPECT_EQ(Right(), kWhite);
}

TEST_F(LayerStackRendererTest, AFaintDifferenceIsAMixOfBothPictures) {
  Add(kAll, {100, 100, 100, 255});
  CLayer& top = Add(kAll, kWhite);
  top.SetBlendMode(BlendMode::kDifference);
  top.SetOpacity(128);  // between 100 and 155
  // The full difference is 155, and 128 / 255 of the way from 100 to it is 127.6. Fading the white
  // first would give a difference of only 28.
  EXPECT_EQ(Left(), (Pixel{128, 128, 128, 255}));
}

TEST_F(LayerStackRendererTest, ClipsToTheLayerBelow) {
  Add(kAll, kWhite);
  CLayer& base = Add(kLeftHalf, {255, 0, 0, 128});
  Add(kAll, kGreen).SetClipped(true);
  // The green takes the shape of the base: it replaces the red entirely but shows at the base's
  // alpha of 128, so white keeps 127 in red and blue.
  EXPECT_EQ(Left(), (Pixel{127, 255, 127, 255}));
  EXPECT_EQ(Right(), kWhite);
  // A clipped layer goes with its base, though it is itself still visible.
  base.SetVisible(false);
  EXPECT_EQ(Left(), kWhite);
  image.GetLayer(0).SetVisible(false);
  EXPECT_EQ(Left(), kNothing);
}

TEST_F(LayerStackRendererTest, DrawsGroupsAsOne) {
  Add(kAll, kWhite);
  StartGroup();
  Add(kAll, kRed);
  Add(kAll, kGreen).SetBlendMode(BlendMode::kMultiply);
  CLayer& folder = EndGroup();
  // Red multiplied by green is black, and the group then covers the white as one picture.
  EXPECT_EQ(Left(), (Pixel{0, 0, 0, 255}));
  folder.SetOpacity(128);
  EXPECT_EQ(Left(), (Pixel{127, 127, 127, 255}));
  folder.CreateLayerMask(0);
  EXPECT_EQ(Left(), kWhite);
  // Switched off first, so that the white which follows comes from the hidden folder and not from
  // the mask.
  folder.SetLayerMaskEnabled(false);
  folder.SetVisible(false);
  EXPECT_EQ(Left(), kWhite);
  // From the bottom, the stack holds white, group end, red, green and folder. Red at 2 stays
  // visible itself, so only its hidden folder can keep it out.
  for (int32_t position : {0, 1, 3}) image.GetLayer(position).SetVisible(false);  // but not the red one
  EXPECT_EQ(Left(), kNothing);
}

TEST_F(LayerStackRendererTest, PassThroughGroupsBlendWithWhatIsBelow) {
  Add(kAll, kRed);
  StartGroup();
  Add(kAll, {255, 255, 0, 255}).SetBlendMode(BlendMode::kMultiply);
  CLayer& folder = EndGroup();
  // Inside a closed group the yellow has nothing beneath to multiply with and stays yellow.
  // Passing through, it multiplies with the red below and gives red.
  EXPECT_EQ(Left(), (Pixel{255, 255, 0, 255}));
  folder.SetBlendMode(BlendMode::kPassThrough);
  EXPECT_EQ(Left(), kRed);
}

TEST_F(LayerStackRendererTest, KnocksOutToTheBackground) {
  Add(kAll, kWhite);
  image.SetHasBackground(true);
  Add(kAll, kRed);
  CLayer& hole = Add(kLeftHalf, kGreen);
  CLayerSettings settings = hole.GetSettings();
  settings.SetKnockout(Knockout::kDeep);
  settings.SetFillOpacity(1);
  hole.SetSettings(settings);
  // The hole removes the red down to the white background, and green at 1 of 255 takes one level
  // from the other two channels.
  EXPECT_EQ(Left(), (Pixel{254, 255, 254, 255}));
  EXPECT_EQ(Right(), kRed);
  image.GetLayer(0).SetSettings(settings);  // the background has nothing to show through
  hole.SetVisible(false);
  EXPECT_EQ(Right(), kRed);
}

TEST_F(LayerStackRendererTest, KnocksOutWhereverItsShapeIs) {
  Add(kAll, kWhite);
  image.SetHasBackground(true);
  Add(kAll, kRed);
  CLayer& hole = Change(Add(kLeftHalf, kBlue), [](CLayerSettings& settings) {
    settings.SetKnockout(Knockout::kDeep);
    settings.SetFillOpacity(0);
  });
  // Even with no fill of its own, the layer still cuts its hole.
  EXPECT_EQ(Left(), kWhite);

  // Now the layer's transparency no longer limits the hole, so it reaches columns where the layer
  // has no pixels.
  Change(hole, [](CLayerSettings& settings) { settings.SetTransparencyShapesLayer(false); });
  EXPECT_EQ(Right(), kWhite);
  // With pieces of one pixel, this one lies wholly outside the layer's bounds, so skipping layers
  // by bounds would lose the hole.
  EXPECT_EQ(PixelAt(RenderInPieces(image, 1, 1), {6, 1}), kWhite);

  hole.SetClipped(true);  // now only down to its base
  Change(hole, [](CLayerSettings& settings) { settings.SetFillOpacity(128); });
  // Half-strength blue over the red base: the knockout stops there instead of reaching white.
  EXPECT_EQ(Left(), (Pixel{127, 0, 128, 255}));
}

// Both use the same noise, so a pixel that passes the smaller passes both.
TEST(LayerStackRendererDissolve, ScattersOpacityAndTransparencyEachOnItsOwn) {
  CImage image = MakeEditedImage(64, 64);
  CLayer& layer = image.AddLayer(MakeLayer(image.GetBounds(), {255, 0, 0, 128}));
  layer.SetBlendMode(BlendMode::kDissolve);
  const ImageTileArray scattered = image.GetComposite();
  // An even alpha would mean that nothing was scattered.
  EXPECT_FALSE(scattered.GetChannel(kAlphaChannel).FindUniformValue(image.GetBounds()));
  // Alpha and opacity are now both 128, so the same pixels pass both tests. If they were
  // multiplied first, about 64 would remain and fewer pixels would pass.
  layer.SetOpacity(128);
  EXPECT_TRUE(image.GetComposite() == scattered);
}

TEST_F(LayerStackRendererTest, AdjustsColorsButNotTransparency) {
  Add(kLeftHalf, {255, 0, 0, 100});
  CLayer& invert = Add(LayerType::kAdjustment);
  EXPECT_EQ(Left(), (Pixel{0, 255, 255, 100}));
  EXPECT_EQ(Right(), kNothing);
  invert.SetBlendMode(BlendMode::kDifference);
  // The difference of red and its inverse, cyan, is white.
  EXPECT_EQ(Left(), (Pixel{255, 255, 255, 100}));

  invert.SetBlendMode(BlendMode::kNormal);
  invert.SetClipped(true);
  // Goes in at the bottom, so that the half-transparent layer stays the base of the clipped
  // adjustment.
  image.AddLayer(MakeLayer(kAll, kRed), 0);
  // Cyan at alpha 100 over opaque red: red keeps 155, green and blue gain 100.
  EXPECT_EQ(Left(), (Pixel{155, 100, 100, 255}));
  EXPECT_EQ(Right(), kRed);
  invert.SetClipped(false);  // over opaque pixels it works in place
  EXPECT_EQ(Left(), (Pixel{0, 255, 255, 255}));
}

TEST_F(LayerStackRendererTest, AFillIsShapedByItsMasksAndEndsWithTheCanvas) {
  Add(kAll, kRed);
  CLayer& fill = Add(LayerType::kFill);
  // Column -1 lies left of the canvas, where even a fill without bounds must give nothing.
  EXPECT_EQ(PixelAt(RenderIntoTileArray(image, {-2, 0, 2, 4}), {-1, 1}), kNothing);
  fill.SetVectorMask(MakePath({SquareOutline(0, 0, 4)}));
  Change(fill, [](CLayerSettings& settings) { settings.SetKnockout(Knockout::kDeep); });
  // Without a background the deep knockout goes down to nothing, so the red is gone and the fill's
  // blue stands alone at 128.
  EXPECT_EQ(Left(), (Pixel{0, 0, 255, 128}));
  EXPECT_EQ(Right(), kRed);
  fill.SetVectorMaskInverted(true);
  EXPECT_EQ(Left(), kRed);
  EXPECT_EQ(Right(), (Pixel{0, 0, 255, 128}));
}

TEST_F(LayerStackRendererTest, GivesOneChannelAsTheTileHasIt) {
  // Draws one channel straight from the stack, bypassing what the image keeps, for alpha and the
  // three colors.
  const auto compare = [&] {
    const ImageTileArray expected = RenderAnew(image);
    for (int channel = kAlphaChannel; channel < 3; ++channel) {
      const Channel values = ReadChannel(kAll, [&](ChannelBuffer& buffer) {
        GetLayerRenderer().RenderChannel(image.GetLayerStack(), buffer, channel);
      });
      EXPECT_TRUE(values == expected.GetChannel(channel)) << channel << " of " << image.GetLayerCount();
    }
  };
  // An empty stack must work too, before any layer is added.
  compare();
  CLayer& only = Add(kAll, kBlue);
  compare();
  only.SetOpacity(128);
  // Makes sure that the comparison which follows is about the simple single layer, as later ones
  // are about stacks that aren't.
  EXPECT_TRUE(image.IsSingleSimpleLayer());
  compare();
  // Whether the two opacities are multiplied first shows in the rounding.
  static_cast<PixelLayer&>(only).SetPixels(MakePixels(kAll, {0, 0, 255, 200}));
  // With alpha 200, 128 * 77 / 255 rounds to 39 and then gives 31. Applying 128 to the alpha first
  // gives 100 and then 30, so both paths must multiply in the same order.
  Change(only, [](CLayerSettings& settings) { settings.SetFillOpacity(77); });
  compare();
  Change(only, [](CLayerSettings& settings) { settings.SetBlendClipped(false); });
  compare();
  Change(only, [](CLayerSettings& settings) {
    settings.SetBlendClipped(true);
    settings.SetKnockout(Knockout::kShallow);
  });
  compare();
  Add(kLeftHalf, {255, 0, 0, 100});
  EXPECT_FALSE(image.IsSingleSimpleLayer());
  compare();
  image.AddLayer(MakeLayer(kAll, kGreen), 0);
  image.SetHasBackground(true);
  compare();
  image.GetLayer(0).CreateLayerMask(100);
  compare();
}

TEST_F(LayerStackRendererTest, MergesChosenLayersAlsoBeyondTheCanvas) {
  Add(kAll, kWhite);
  StartGroup();
  Add({20, 0, 24, 4}, kRed);
  EndGroup().SetOpacity(128);
  // Positions 1 to 3 are group end, red and folder; the white at 0 stays out. The second choice
  // leaves out the folder's own opacity, so its red is opaque.
  const LayerChoice group{CInRange(1, 3)}, bare{CInRange(1, 3), false};
  EXPECT_TRUE(MergeLayers(image, group) == MakePixels({20, 0, 24, 4}, {255, 0, 0, 128}));
  EXPECT_TRUE(MergeLayers(image, bare, {.clip = GRect{0, 0, 22, 2}}) == MakePixels({20, 0, 22, 2}, kRed));
  // Untrimmed, the result has the size of the canvas, where the red at column 20 doesn't reach.
  EXPECT_TRUE(MergeLayers(image, group, {.trim_to_content = false}) == MakePixels(kAll, kNothing));
  // A clip without content still gives one transparent pixel rather than an empty result.
  EXPECT_TRUE(MergeLayers(image, group, {.clip = kAll}) == MakePixels({0, 0, 1, 1}, kNothing));
}

TEST_F(LayerStackRendererTest, LeavesChannelsAndBrightnessesAlone) {
  Add(kLeftHalf, kWhite);
  Add({4, 0, 8, 4}, {0, 0, 0, 255});
  CLayer& top = Add(kAll, {10, 20, 30, 255});
  CLayerSettings settings = top.GetSettings();
  ChannelBitSet green;
  green.Add(1);
  settings.SetDisabledChannels(green);
  BlendRanges ranges;
  // The top layer is drawn only where what lies beneath is dark enough: white at 255 is over the
  // limit and stays, black takes the layer except for the disabled green.
  ranges[0].underlying.white_low = ranges[0].underlying.white_high = 100;
  settings.SetBlendRanges(ranges);
  top.SetSettings(settings);
  EXPECT_EQ(Left(), kWhite);
  EXPECT_EQ(Right(), (Pixel{10, 0, 30, 255}));
}

// Whatever way a composite is asked for, and whatever is still kept from before, its bytes are the same.
TEST(LayerStackRendererConsistency, IsTheSameHoweverItIsCut) {
  // A fixed seed, so the same stack comes up at each run.
  std::mt19937 random(7);
  const auto pick = [&](int32_t from, int32_t to) { return std::uniform_int_distribution<int32_t>(from, to)(random); };
  const auto pick_rect = [&] {
    const int32_t left = pick(-50, 280), top = pick(-50, 180);
    return GRect{left, top, left + pick(1, 250), top + pick(1, 200)};
  };
  CImage image = MakeEditedImage(300, 200);
  const auto add = [&]() -> CLayer& {
    const GRect bounds = pick_rect();
    auto layer = MakeLayer(bounds, {pick(0, 255), pick(0, 255), pick(0, 255), pick(0, 255)});
    StScratchImageTile noise(bounds, image.GetColorSpace(), true);
    // Noise replaces the color given above in all four planes, alpha included, so rounding and
    // partial coverage are tried with many values.
    for (int channel = -1; channel < 3; ++channel)
      for (int64_t i = 0; i < bounds.Area(); ++i) noise.GetPlane(channel)[i] = uint8_t(random());
    layer->WritePixels(noise);
    return image.AddLayer(std::move(layer));
  };
  const auto compare = [&] {
    const std::vector<const CLayer*> stack = image.GetLayerStack();
    StScratchImageTile whole(image.GetBounds(), image.GetColorSpace(), true);
    // Drawn directly from the stack into one tile, so it owes nothing to the kept composite that
    // is compared with it.
    GetLayerRenderer().RenderTile(stack, whole);
    const ImageTileArray expected(whole);
    EXPECT_TRUE(image.GetComposite() == expected);

    const GRect part = pick_rect().Intersection(image.GetBounds());
    // A rectangle that ends left of or above the canvas has no common part with it, and an empty
    // tile would show nothing.
    if (part.IsEmpty()) return;
    StScratchImageTile tile(part, image.GetColorSpace(), true);
    GetLayerRenderer().RenderTile(stack, tile);
    EXPECT_TRUE(ImageTileArray(tile).Equals(expected, part));
  };

  for (int32_t code = int32_t(BlendMode::kNormal); code <= int32_t(BlendMode::kHardMix); ++code) {
    const BlendMode mode{code};
    // Some codes between the two ends have no blend procedure and are passed over.
    if (!BlendSuite::ProcedureFor(mode)) continue;
    CLayer& layer = add();
    layer.SetBlendMode(mode);
    layer.SetOpacity(uint8_t(pick(100, 255)));
    // A mask that is even in some tiles only.
    Channel mask(image.GetBounds(), uint8_t(pick(1, 254)));
    const GRect uneven = pick_rect();
    std::vector<uint8_t> noise(size_t(uneven.Area()));
    for (uint8_t& value : noise) value = uint8_t(random());
    mask.WritePixels(uneven, noise.data(), uneven.Width());
    // Fills the kept composite, so the mask set next has to make it stale.
    compare();  // what is kept was made without the mask
    layer.SetLayerMask(mask);
  }
  // Both are clipped to the layer of the last blend mode, as a run of several over one base.
  add().SetClipped(true);
  add().SetClipped(true);
  const auto knock_out = [](CLayerSettings& settings) {
    settings.SetKnockout(Knockout::kShallow);
    settings.SetFillOpacity(90);
  };
  Change(add(), knock_out).SetClipped(true);
  StartGroup(image);
  Change(add(), knock_out);
  Change(add(), [](CLayerSettings& settings) {
    settings.SetTransparencyShapesLayer(false);
    settings.SetBlendClipped(false);
  });
  add().SetClipped(true);
  // Closes the group begun above, whose layers include a knockout and a clipped one, and blends it
  // as a whole.
  EndGroup(image).SetOpacity(200);
  for (const LayerType type : {LayerType::kAdjustment, LayerType::kFill}) {
    CLayer& layer = image.AddLayer(std::make_unique<ComputedLayer>(type));
    // Radius and center don't fit the pixel grid together, so the mask has soft edges as well as
    // even areas.
    layer.SetVectorMask(MakePath({CircleOutline({double(pick(50, 150)), double(pick(50, 250))}, 70.3)}));
    Change(layer, [&](CLayerSettings& settings) { settings.SetVectorMaskAsGlobalMask(type == LayerType::kFill); });
  }

  for (int round = 0; round < 20; ++round) {
    // Leaves a complete composite behind, so that the change below makes part of it stale for the
    // next round to compare.
    compare();
    CLayer& changed = image.GetLayer(pick(0, image.GetLayerCount() - 1));
    changed.SetOpacity(uint8_t(pick(1, 255)));  // leaves a part of the kept composite stale
    if (round % 3 == 0) changed.OffsetOrigins({pick(-9, 9), pick(-9, 9)});
    // Toggled in one round of three, and asked for first, since the layer picked may be a divider
    // that can't be clipped.
    if (round % 3 == 1 && CanBeClipped(changed)) changed.SetClipped(!changed.IsClipped());
  }
}

}  // namespace
