/*
 * Draws layers with effects and checks the result in four ways: exact pixels for hard-edged
 * effects, a visible change from each effect on its own, equal pixels however the drawing is
 * divided, and a kept composite that stays true after changes. MakeHardEffects serves the exact
 * pixels, while MakeFullSets supplies combinations for the last two checks. Both build on Edit,
 * which sets an effect's values, and SwitchedOn, which turns effects on.
 */
#include <gtest/gtest.h>

#include "foundation/parallel.h"
#include "imaging/editing/rendering/merge_layers.h"
#include "imaging/pixels/tiles/channel_buffer.h"
#include "tests/imaging/editing/sample_styles.h"

using namespace Tamarind;
using enum EffectIndex;

namespace {

constexpr Pixel kBlack{0, 0, 0, 255};

// Hard and opaque: shadows are black and fall 4 pixels to the right, the overlay is red, the stroke green and 2 wide.
CLayerFX MakeHardEffects() {
  CLayerFX effects;
  // Size 0 at full opacity leaves no soft edge, so a column next to the border has an exact color.
  for (ShadowFX* shadow : std::array<ShadowFX*, 2>{&effects.Edit<DropShadowFX>(), &effects.Edit<InnerShadowFX>()}) {
    shadow->size = 0;
    shadow->distance = LongToFixed(4);
    shadow->opacity = 255;
  }
  effects.Edit<StrokeFX>().size = LongToFixed(2);
  effects.Edit<StrokeFX>().color = Color(0, 255, 0);
  return effects;
}

TEST(EffectsRendering, JoinsEffectsWithTheLayer) {
  const auto stroke_at = [](StrokePosition position) {
    CLayerFX effects = SwitchedOn(MakeHardEffects(), {kStroke});
    effects.Edit<StrokeFX>().position = position;
    return effects;
  };
  const CLayerFX shadow = SwitchedOn(MakeHardEffects(), {kDropShadow});
  const CLayerFX overlay = SwitchedOn(MakeHardEffects(), {kColorFill});
  // Lets the shadow show beneath the layer itself, which matters once the fill is transparent.
  CLayerFX shining_through = shadow;
  shining_through.Edit<DropShadowFX>().layer_conceals = false;

  const SettingsChange plain = [](CLayerSettings&) {};
  // Fill opacity fades the layer's own pixels but not its effects, whereas opacity fades both
  // together.
  const SettingsChange no_fill = [](CLayerSettings& settings) { settings.SetFillOpacity(0); };
  const SettingsChange faint = [](CLayerSettings& settings) { settings.SetOpacity(128); };
  const SettingsChange faint_interior = [](CLayerSettings& settings) {
    settings.SetBlendInterior(true);
    settings.SetFillOpacity(128);
  };
  const SettingsChange masked = [](CLayerSettings& settings) { settings.SetLayerMaskEnabled(true); };
  const SettingsChange globally_masked = [](CLayerSettings& settings) {
    settings.SetLayerMaskEnabled(true);
    settings.SetLayerMaskAsGlobalMask(true);
  };

  // The layer is blue from 10 to 30, over white; its mask ends at 20.
  constexpr int32_t kColumns[] = {9, 10, 19, 21, 30};
  // White under half-strength red, blue or black: at 128 of 255, white keeps 127.
  constexpr Pixel kPink{255, 127, 127, 255}, kPaleBlue{127, 127, 255, 255}, kGray{127, 127, 127, 255};
  const struct {
    const char* name;
    CLayerFX effects;
    SettingsChange change;
    std::array<Pixel, 5> expected;
  } cases[] = {
      {"shadow", shadow, plain, {kWhite, kBlue, kBlue, kBlue, kBlack}},
      {"concealed", shadow, no_fill, {kWhite, kWhite, kWhite, kWhite, kBlack}},
      {"shining through", shining_through, no_fill, {kWhite, kWhite, kBlack, kBlack, kBlack}},
      {"faint together", shining_through, faint, {kWhite, kPaleBlue, kPaleBlue, kPaleBlue, kGray}},
      {"shaped by the mask", shadow, masked, {kWhite, kBlue, kBlue, kBlack, kWhite}},
      {"hidden by the mask", shadow, globally_masked, {kWhite, kBlue, kBlue, kWhite, kWhite}},
      {"inner shadow", SwitchedOn(overlay, {kInnerShadow}), plain, {kWhite, kBlack, kRed, kRed, kWhite}},
      {"overlay", overlay, no_fill, {kWhite, kRed, kRed, kRed, kWhite}},
      {"overlay as interior", overlay, faint_interior, {kWhite, kPink, kPink, kPink, kWhite}},
      {"outside", stroke_at(StrokePosition::kOutside), no_fill, {kGreen, kWhite, kWhite, kWhite, kGreen}},
      {"inside", stroke_at(StrokePosition::kInside), masked, {kWhite, kGreen, kGreen, kWhite, kWhite}},
      {"centred", stroke_at(StrokePosition::kCenter), plain, {kGreen, kGreen, kBlue, kBlue, kGreen}},
  };
  for (const auto& test : cases) {
    CImage image = MakeEditedImage(40, 30);
    // Light from the left, which is what makes the shadows fall to the right.
    image.SetGlobalAngle(180);
    image.AddLayer(MakeLayer(image.GetBounds(), kWhite));
    CLayer& layer = image.AddLayer(MakeLayer({10, 5, 30, 25}, kBlue));
    // Zero outside the rectangle written next, so the mask hides columns from 20 on. It is
    // switched off again, and only the masked cases turn it on.
    layer.CreateLayerMask(0);
    layer.SetLayerMask(Channel({0, 0, 20, 30}, 255));
    layer.SetLayerMaskEnabled(false);
    Change(layer, test.change).SetLayerEffects(test.effects);
    for (size_t i = 0; i < test.expected.size(); ++i)
      EXPECT_EQ(PixelAt(image.GetComposite(), {kColumns[i], 15}), test.expected[i])
          << test.name << " at " << kColumns[i];
  }
}

TEST(EffectsRendering, ShowsEachEffectUnlessEffectsAreHidden) {
  CImage image = MakeEditedImage(160, 160);
  CLayer& layer = image.AddLayer(MakeShape({20, 20}));
  const ImageTileArray without = image.GetComposite();
  for (int32_t index = 0; index < kEffectCount; ++index) {
    layer.SetLayerEffects(SwitchedOn(MakeSampleEffects(), {EffectIndex{index}}));
    // More than 40 levels somewhere, so that an effect which is barely drawn doesn't pass.
    EXPECT_GT(LargestDifference(image.GetComposite(), without), 40) << index;
    image.SetLayerEffectsVisible(false);
    EXPECT_TRUE(image.GetComposite() == without) << index;
    // Needed for the next round, whose effect would otherwise stay hidden.
    image.SetLayerEffectsVisible(true);
  }
}

// All ten, in the ways in which their parts can be joined.
std::vector<CLayerFX> MakeFullSets() {
  std::vector<CLayerFX> sets;
  // The values repeat after different numbers of rounds, so seven sets mix many combinations. At i
  // = 4, the bevel has style 5 and technique 2, the stroke position 1 and paint 0, and the shadow
  // noise 36 and choke 40.
  for (int32_t i = 0; i < 7; ++i) {
    CLayerFX effects = SwitchedOn(MakeSampleEffects(), {kAll});
    effects.Edit<BevelFX>().style = BevelStyle{std::min(i + 1, 5)};
    effects.Edit<BevelFX>().technique = EffectTechnique{i % 3 + 1};
    effects.Edit<StrokeFX>().position = StrokePosition{i % 3};
    effects.Edit<StrokeFX>().paint = StrokePaint{i % 2};
    effects.Edit<StrokeFX>().gradient.style = GradientStyle{6 - i % 4};
    effects.Edit<OuterGlowFX>().technique = EffectTechnique{i % 2 + 1};
    effects.Edit<DropShadowFX>().layer_conceals = i % 2 == 0;
    effects.Edit<DropShadowFX>().noise = uint8_t(i * 9);
    effects.Edit<DropShadowFX>().choke = LongToFixed(i * 10);
    sets.push_back(effects);
  }
  return sets;
}

TEST(EffectsRendering, IsTheSameHoweverItIsCutAndStaysInItsBounds) {
  int round = 0;
  for (const CLayerFX& effects : MakeFullSets()) {
    SCOPED_TRACE(round);
    CImage image = MakeEditedImage(400, 200);
    image.AddLayer(MakeLayer({0, 0, 300, 200}, {200, 180, 160, 220}));
    const ImageTileArray without = image.GetComposite();
    CLayer& layer = image.AddLayer(MakeShape({210, 30}));
    layer.SetPixelBounds(image.GetBounds());  // so that only its content keeps the effects in bounds
    layer.SetLayerEffects(effects);
    layer.SetVectorMask(MakePath({CircleOutline({70, 250}, 70)}));
    // The mask is off in rounds 0, 3 and 6, global in 2 and 5, and shapes the layer in 1 and 4.
    // Odd rounds are faint, and from round 4 on the effects blend as interior. Change must run
    // this before round is raised.
    Change(layer, [&](CLayerSettings& settings) {
      settings.SetVectorMaskEnabled(round % 3 > 0);
      settings.SetVectorMaskAsGlobalMask(round % 3 == 2);
      settings.SetOpacity(round % 2 ? 200 : 255);
      settings.SetBlendInterior(round >= 4);
    });
    ++round;

    // Eight threads draw the composite, then one thread merges all layers on its own; a result
    // that depends on how the work is shared out would differ.
    SetParallelThreads(8);
    ImageTileArray composite = image.GetComposite();
    SetParallelThreads(1);
    EXPECT_TRUE(MergeLayers(image, {}, {.trim_to_content = false}) == composite);
    SetParallelThreads(0);
    EXPECT_TRUE(RenderInPieces(image, 37, 23) == composite);

    const GRect reported = GetLayerVisibleBounds(layer, true);
    // Puts the picture without the layer back inside the reported bounds. What still differs was
    // drawn outside them.
    composite.CopyFrom(without, reported, reported.Origin());
    EXPECT_TRUE(composite == without);
  }
}

TEST(EffectsRendering, AChangeInvalidatesAllThatTheEffectsReach) {
  for (const CLayerFX& effects : MakeFullSets()) {
    CImage image = MakeEditedImage(200, 200);
    auto& layer = static_cast<PixelLayer&>(image.AddLayer(MakeShape({30, 30})));
    // Gives the layer room for the spot painted later at 160, far from the shape.
    layer.ExpandToImage();
    const auto paint = [&](const GRect& rect, uint8_t alpha) {
      StScratchImageTile tile(rect, image.GetColorSpace(), true);
      tile.Fill(40, alpha);
      layer.WritePixels(tile);
    };
    // The changes run in this order on the same layer and build on each other: the mask has to
    // exist before a hole is written into it, and the effects go last, when all they reached must
    // be redrawn.
    const std::function<void()> changes[] = {
        [&] { layer.SetLayerEffects(effects); },
        [&] {
          paint({85, 40, 95, 50}, 0);
        },
        [&] {
          paint({160, 10, 170, 20}, 255);
        },  // the gradients along the content's bounds move
        [&] { image.SetGlobalAngle(-60); },
        [&] {
          layer.OffsetOrigins({7, -5});
        },
        [&] { layer.CreateLayerMask(255); },
        [&] {
          StScratchChannelBuffer hole({45, 75, 55, 85});
          hole.SetConstant(0);
          layer.WriteLayerMask(hole);
        },
        [&] { layer.SetLayerEffects({}); },
    };
    for (const auto& change : changes) {
      // Fills the kept composite before the change. Without it nothing could be stale, and the
      // comparison would prove nothing.
      image.GetComposite();
      change();
      EXPECT_TRUE(image.GetComposite() == RenderAnew(image)) << "change " << &change - changes;
    }
  }
}

}  // namespace
