#include "imaging/editing/effects_to_layers.h"

#include "imaging/core/animation/animation.h"
#include "tests/imaging/color_spaces.h"
#include "tests/imaging/editing/sample_styles.h"

using namespace Tamarind;
using enum EffectIndex;

namespace {

CLayerFX WithStyles(std::initializer_list<EffectIndex> on, BevelStyle bevel = BevelStyle::kInner,
                    StrokePosition stroke = StrokePosition::kOutside) {
  CLayerFX effects = SwitchedOn(MakeSampleEffects(), on);
  effects.Edit<BevelFX>().style = bevel;
  effects.Edit<StrokeFX>().position = stroke;
  return effects;
}

class EffectsToLayers : public testing::Test {
 protected:
  LayerID Start(const CLayerFX& effects) {
    image = MakeEditedImage(180, 180);
    image.AddLayer(MakeLayer(image.GetBounds(), {200, 180, 160, 255}));
    CLayer& layer = image.AddLayer(MakeShape({25, 25}));
    layer.SetName({NanoTrellis::UnicodeString("S")});
    layer.SetLayerEffects(effects);
    return layer.GetLayerID();
  }

  // From the bottom; "." marks what is clipped.
  std::string ListLayers() const {
    std::string list;
    for (int32_t position = 1; position < image.GetLayerCount(); ++position) {
      const std::string name = image.GetLayer(position).GetName().text.UTF8();
      list += (image.GetLayer(position).IsClipped() ? "." : "/") + name.substr(name.starts_with("S's ") ? 4 : 0);
    }
    return list;
  }

  CImage image = MakeEditedImage(1, 1);
};

TEST_F(EffectsToLayers, StacksThePartsSoThatThePictureStays) {
  CLayerFX centre_glow = WithStyles({kSatin, kInnerGlow});
  centre_glow.Edit<InnerGlowFX>().from_edge = false;
  const struct {
    CLayerFX effects;
    const char* layers;
  } cases[] = {
      {WithStyles({}), "/S"},
      {WithStyles({kAll}),
       "/Drop Shadow/Outer Glow/Outer Stroke/S.Pattern Fill.Gradient Fill.Color Fill.Satin.Inner Glow.Inner Shadow"
       ".Inner Bevel Highlights.Inner Bevel Shadows"},
      {centre_glow, "/S.Inner Glow.Satin"},
      {WithStyles({kBevel}, BevelStyle::kPillowEmboss),
       "/Outer Emboss Highlights/Outer Emboss Shadows/S.Inner Emboss Highlights.Inner Emboss Shadows"},
      {WithStyles({kBevel, kStroke}, BevelStyle::kOuter, StrokePosition::kCenter),
       "/Outer Stroke/Outer Bevel Highlights/Outer Bevel Shadows/S.Inner Stroke"},
      {WithStyles({kBevel, kStroke, kColorFill}, BevelStyle::kEmboss, StrokePosition::kCenter),
       "/S.Color Fill/Centered Stroke/Emboss Highlights/Emboss Shadows"},
      {WithStyles({kBevel, kStroke}, BevelStyle::kStrokeEmboss, StrokePosition::kOutside), "/Outer Stroke/S"},
      {WithStyles({kBevel, kStroke}, BevelStyle::kStrokeEmboss, StrokePosition::kInside), "/S.Inner Stroke"},
      {WithStyles({kBevel, kStroke}, BevelStyle::kStrokeEmboss, StrokePosition::kCenter), "/S/Centered Stroke"},
  };
  for (const auto& test : cases) {
    const LayerID id = Start(test.effects);
    const ImageTileArray before = image.GetComposite();
    SplitLayerEffects(image, id);
    EXPECT_EQ(ListLayers(), test.layers);
    EXPECT_FALSE(image.GetLayerByID(id).GetLayerEffects().HasActiveEffect());
    EXPECT_LE(LargestDifference(image.GetComposite(), before), 2) << test.layers;
  }
}

// With hard edges: a soft one counts once for a layer with its effects, and once for each of several layers.
TEST_F(EffectsToLayers, ThePartsShowNoMoreThanTheLayerDid) {
  const auto add_mask = [](CLayer& layer, bool global) {
    layer.SetLayerMaskDefaultColor(0);
    layer.SetLayerMask(Channel({40, 10, 100, 130}, 255));
    Change(layer, [&](CLayerSettings& settings) { settings.SetLayerMaskAsGlobalMask(global); });
  };
  const std::function<void(CLayer&)> changes[] = {
      [](CLayer& layer) { layer.SetVisible(false); },
      [](CLayer& layer) {
        CLayerFX effects = layer.GetLayerEffects();
        effects.SetMasterSwitch(false);
        layer.SetLayerEffects(effects);
      },
      [&](CLayer&) { image.SetLayerEffectsVisible(false); },
      [&](CLayer& layer) { add_mask(layer, false); },
      [&](CLayer& layer) { add_mask(layer, true); },
      [&](CLayer& layer) {
        static_cast<PixelLayer&>(image.GetLayer(0)).SetPixels(MakePixels({0, 0, 70, 180}, kRed));
        layer.SetClipped(true);
      },
  };
  for (const auto& change : changes) {
    CLayer& layer = image.GetLayerByID(Start(WithStyles({kDropShadow, kColorFill, kBevel}, BevelStyle::kEmboss)));
    static_cast<PixelLayer&>(layer).SetPixels(MakeShape({}, false)->GetPixels());
    change(layer);
    const ImageTileArray before = image.GetComposite();
    SplitLayerEffects(image, layer.GetLayerID());
    EXPECT_LE(LargestDifference(image.GetComposite(), before), 2) << "case " << &change - changes;
  }
}

TEST_F(EffectsToLayers, OtherFramesLookAsTheyDid) {
  const LayerID id = Start(WithStyles({kDropShadow, kColorFill}));
  Animation& animation = GetAnimation(image);
  const SettingsChange frames[] = {
      [](CLayerSettings& settings) {
        settings.OffsetOrigins({9, -4});
      },
      [](CLayerSettings& settings) { settings.SetVisible(false); },
      [](CLayerSettings& settings) {
        CLayerFX effects = WithStyles({kDropShadow, kColorFill});
        effects.SetMasterSwitch(false);
        settings.SetEffects(effects);
      },
      [](CLayerSettings& settings) { settings.SetEffects(WithStyles({kOuterGlow})); },
  };
  std::vector<ImageTileArray> before{image.GetComposite()};
  for (const SettingsChange& change : frames) {
    animation.DuplicateFrame(0);
    Change(image.GetLayerByID(id), change);
    before.push_back(image.GetComposite());
  }
  animation.SetCurrentFrame(0);
  SplitLayerEffects(image, id);
  for (int32_t frame = 0; frame < animation.GetFrameCount(); ++frame)
    EXPECT_LE(LargestDifference(animation.GetFramePixels(frame), before[size_t(frame)]), 2) << frame;
  EXPECT_FALSE(animation.GetLayerSettingsInFrame(id, 1).GetEffects().HasActiveEffect());
}

TEST_F(EffectsToLayers, WorksWhereLayersHaveNothingButAlpha) {
  image = CImage(60, 60, MultichannelSpace());
  CLayer& layer = image.AddLayer(
      std::make_unique<PixelLayer>(ImageTileArray({10, 10, 30, 30}, MultichannelSpace(), 255, 255, true)));
  layer.SetLayerEffects(WithStyles({kAll}));
  const Channel before = image.GetComposite().GetChannel(kAlphaChannel);
  SplitLayerEffects(image, layer.GetLayerID());
  EXPECT_TRUE(image.GetComposite().GetChannel(kAlphaChannel) == before);
}

TEST_F(EffectsToLayers, SplitsOneEffectAndPassesTheOpacityOn) {
  CLayerFX effects = WithStyles({kDropShadow, kColorFill});
  effects.Edit<DropShadowFX>().opacity = 200;
  const LayerID id = Start(effects);
  image.GetLayerByID(id).SetOpacity(128);
  image
      .AddLayer(
          std::make_unique<PixelLayer>(MakePixels({0, 0, 1, 1}, kRed), LayerName{NanoTrellis::UnicodeString("C")}))
      .SetClipped(true);

  SplitLayerEffects(image, id, kColorFill);
  EXPECT_EQ(ListLayers(), "/S.C.Color Fill");
  EXPECT_EQ(image.GetLayer(3).GetOpacity(), 90);
  SplitLayerEffects(image, id, kDropShadow);
  EXPECT_EQ(image.GetLayer(1).GetOpacity(), 100);
  EXPECT_EQ(image.GetLayer(1).GetBlendMode(), BlendMode::kMultiply);
}

TEST_F(EffectsToLayers, MakesOnePixelOfNothingAndNothingOfAFailure) {
  const LayerID id = Start(WithStyles({kDropShadow, kOuterGlow}));
  Canceller canceller(0.9);
  EXPECT_THROW(SplitLayerEffects(image, id, kAll, &canceller.progress), CancelException);
  EXPECT_EQ(ListLayers(), "/S");
  EXPECT_EQ(FailureOf([&] { SplitLayerEffects(image, kNoLayer); }), "The layer with that ID could not be found.");

  static_cast<PixelLayer&>(image.GetLayerByID(id)).SetPixels(MakePixels({0, 0, 5, 5}, kNothing));
  SplitLayerEffects(image, id, kDropShadow);
  EXPECT_EQ(image.GetLayer(1).GetBounds(), (GRect{0, 0, 1, 1}));
}

}  // namespace
